/** Whether the number is within the bounds of GraphQL's Int. */
export const fitsInt = (value: number) => value >= -(2 ** 31) && value < 2 ** 31
