/** Whether an id from outside can name a file without leading to another folder. */
export const isFileName = (id: string) => !/[/\\%]|\.\.|^\.?$/.test(id)
