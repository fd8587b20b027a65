// A members' club: a member's number opens the table.
import type { DemoVenue } from './kind'

export const membersClub: DemoVenue = {
  title: 'clube de sócios',
  settings: { Nome: 'Clube dos Amigos', ComandaClube: true },
}
