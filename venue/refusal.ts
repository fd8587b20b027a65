/** What a service won't do, told to the terminal as its answer. Whatever it had written is undone. */
export class Refusal extends Error {}
