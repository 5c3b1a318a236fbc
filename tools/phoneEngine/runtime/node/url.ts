export const pathToFileURL = (path: string) => {
  const href = `file://${path.split('/').map(encodeURIComponent).join('/')}`
  return { href, toString: () => href }
}
export const fileURLToPath = (url: string | { href: string }) =>
  decodeURIComponent((typeof url === 'string' ? url : url.href).replace(/^file:\/\//, ''))
