/** What a service won't do, told to the terminal as its answer. Whatever it had written is undone. */
export class Refusal extends Error {}

/** Refuses in the way of the services that otherwise answer with records. */
export function refuse(reason: string): never {
  throw new Refusal(`ERRO: ${reason}`)
}
