// Dates as terminals read them.
import { dateText } from '../src/core/dates'

export const wireDate = (date = new Date()): string => `/Date(${date.getTime()})/`

export const dateOf = (wire: string): Date => new Date(Number(wire.slice('/Date('.length, -')/'.length)))

/** Day and time, as people read them: 05/03 09:07. */
export const dayAndTime = (date: Date): string => dateText(date).replace(/\/\d{4}|:\d\d$/g, '')

/** The whole minutes from a time in ms until another, or until now. */
export const minutesSince = (time: number, until = Date.now()): number => Math.floor((until - time) / 60_000)
