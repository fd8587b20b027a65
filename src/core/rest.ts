/** Waits so many ms: between two steps of a device, or two looks at something that takes its time. */
export const rest = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))
