export const rest = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time))
