// Dates as terminals read them.

export const wireDate = (date = new Date()): string => `/Date(${date.getTime()})/`

/** A date that a terminal wrote as day/month/year hour:minute:second; the time may be missing. */
export function wireDateOf(text: string): string {
  const [day = 1, month = 1, year = 1970, hour = 0, minute = 0, second = 0] = text.split(/\D+/).map(Number)
  return wireDate(new Date(year, month - 1, day, hour, minute, second))
}

export const dateOf = (wire: string): Date => new Date(Number(wire.slice('/Date('.length, -')/'.length)))

const two = (number: number): string => String(number).padStart(2, '0')

/** Day and time, as people read them. */
export const dayAndTime = (date: Date): string =>
  `${two(date.getDate())}/${two(date.getMonth() + 1)} ${two(date.getHours())}:${two(date.getMinutes())}`
