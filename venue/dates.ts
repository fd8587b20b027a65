// Dates as terminals read them.

export const wireDate = (date = new Date()): string => `/Date(${date.getTime()})/`

export const dateOf = (wire: string): Date => new Date(Number(wire.slice('/Date('.length, -')/'.length)))

const two = (number: number): string => String(number).padStart(2, '0')

/** Day and time, as people read them. */
export const dayAndTime = (date: Date): string =>
  `${two(date.getDate())}/${two(date.getMonth() + 1)} ${two(date.getHours())}:${two(date.getMinutes())}`
