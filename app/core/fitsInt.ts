/** Returns true if the number fits into GraphQL's Int. */
export const fitsInt = (value: number) => value >= -(2 ** 31) && value < 2 ** 31
