-- Who decides about an expense is told by the view of them, which no index of the column serves.
drop index expenses_of_approver;
