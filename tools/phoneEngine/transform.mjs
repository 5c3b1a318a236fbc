// Transforms code as for a phone. Before that, it adapts code that tests and the platform files for
// Node write differently.
import { dirname, relative, resolve } from 'node:path'
import transformer from '@expo/metro-config/babel-transformer'

export const { getCacheKey } = transformer

export function transform(args) {
  const root = args.options.projectRoot
  const path = relative(root, resolve(root, args.filename))
  // The result may be cached and used for another copy of the project.
  const folder = `(__host.cwd() + ${JSON.stringify(`/${dirname(path)}`)})`
  let src = args.src.replaceAll('import.meta.dirname', folder)
  // Tests compare the whole texts of Redux's errors, which are shorter in production.
  if (path.startsWith('node_modules/redux/')) src = src.replaceAll('process.env.NODE_ENV', '"test"')
  if (/^simulation\/testing\/|\.test\.ts$/.test(path)) src = adaptTest(src)
  return transformer.transform({ ...args, src })
}

const adaptTest = src =>
  src
    .replace(/^ +declare \w+: .*$/gm, '')
    .replace(/vi\.mock\(\s*(?:import\()?('[^']+')\)?/g, 'vi.mock(require.resolveWeak($1)')
