-- A banquet reserves dishes that are sold by the table ("桌"): their own unit says so.
alter table dishes drop column meal_standard;
