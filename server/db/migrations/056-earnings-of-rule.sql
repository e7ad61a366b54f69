-- Only a rule that nobody ever earned by can be deleted: this tells without reading all earnings.
create index earnings_of_rule on earnings (rule_id) where rule_id is not null;
