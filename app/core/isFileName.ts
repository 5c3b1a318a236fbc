/** Returns true if an ID from outside can be a file name without leading to another folder. */
export const isFileName = (id: string) => !/[/\\%]|\.\.|^\.?$/.test(id)
