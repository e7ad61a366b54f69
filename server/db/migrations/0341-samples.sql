-- Screens that only show were handed out like real ones. Owners who want to look at them give them to themselves.
delete from grants where router in (
  '/pages/schedule/paymentCode/index',
  '/pages/complaints/complaints',
  '/pages/schedule/customerComplaints/index',
  '/pages/schedule/reservation/index',
  '/pages/schedule/reservation/month');
