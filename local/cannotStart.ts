/** Why the backend doesn't start, in words for whoever started it. */
export class CannotStart extends Error {}
