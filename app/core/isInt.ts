/** Whether GraphQL's Int can hold the number. */
export const isInt = (value: number) => value >= -(2 ** 31) && value < 2 ** 31
