// The guests who order from their own phones, and whether they may.

import type { ClienteZavimo } from '../../src/online/guests/list'
import { wireDate } from '../dates'
import { demoGuests } from '../demo/codes'
import { records } from '../store'

export interface OnlineGuest extends ClienteZavimo {
  Telefone: string
  Banido: boolean
}

export const onlineGuests = records('clientesOnline', (guest: OnlineGuest) => guest.GUID, {
  first: () =>
    demoGuests.map((guest) => ({
      ...guest,
      NaMesa: null,
      DataLiberacao: guest.Mesa ? wireDate(new Date()) : null,
      NomeAtendente: guest.Mesa ? 'TIAGO GARÇOM' : null,
      Banido: false,
    })),
})

export interface OnlineService {
  Servico: number
  UsarTabelaHorarioFuncionamento: boolean
}

export const onlineService = records('servicoOnline', (_service: OnlineService) => 1, {
  first: () => [{ Servico: 1, UsarTabelaHorarioFuncionamento: false }],
})
