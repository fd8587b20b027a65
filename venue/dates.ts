// Dates as terminals read them.

export const wireDate = (date = new Date()): string => `/Date(${date.getTime()})/`
