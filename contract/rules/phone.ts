/**
 * A phone number as it is kept, however it was written or pasted: "+86 138-0013-8000". Any other text stays as it is, but
 * for blanks around it.
 */
export const plainPhone = (typed: string) =>
  /^[+\d\s\p{Pd}\p{Cf}]+$/u.test(typed) ? typed.replace(/\D/g, '').replace(/^86(?=1\d{10}$)/, '') : typed.trim()
