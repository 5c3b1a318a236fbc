/**
 * The path of a file that is kept by its name, as an update of the application may move its folders.
 * What is a path or an address already stays as it is.
 */
export const locateFile = (folder: string, name: string, prefix = '') =>
  /^(\/|\w+:.*\/)/.test(name) ? name : `${folder}/${prefix}${name}`
