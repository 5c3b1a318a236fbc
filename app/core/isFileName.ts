/** Returns true if the ID is safe to use as a file name, and can't lead to another folder. */
export const isFileName = (id: string) => !/[/\\%]|\.\.|^\.?$/.test(id)
