/** What the shop said no with, in words for the user, who has been told. */
export class Refusal extends Error {}
