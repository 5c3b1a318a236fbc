/*
 * Generates the Android and iOS projects with Expo's prebuild, in a temporary copy of the app, and
 * checks permissions, services, icons and other settings in the result. `beforeAll` fills `folder`
 * once, and most tests read from it through helpers that parse manifests, property lists and image
 * headers. The test for speech looks at the installed packages instead. Paths such as
 * 'node_modules' are relative, so the tests have to run in the app's root folder.
 */
import { execFile } from 'node:child_process'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { cp, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { promisify } from 'node:util'
import { DOMParser, type Element } from '@xmldom/xmldom'
import { afterAll, beforeAll, expect, test } from 'vitest'

/**
 * What prebuild finds in the copy. If the app's config starts to read another file, add it here.
 * Copying fails if one of these is missing, even `.env`.
 */
const sources = ['.env', 'app.config.js', 'app.json', 'assets', 'package.json', 'scripts']

interface Package {
  packageName: string
}

const run = promisify(execFile)

let folder: string

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'korvanta-phones-'))
  await Promise.all(sources.map(name => cp(name, join(folder, name), { recursive: true })))
  // The target has to be absolute, because a relative one would be looked up from the temporary
  // folder.
  await symlink(resolve('node_modules'), join(folder, 'node_modules'))
  // An empty object is enough, because the test for push messages only checks that the file
  // arrives.
  await writeFile(join(folder, 'fromGoogle.json'), '{}')
  const env = {
    ...process.env,
    CI: '1',
    EXPO_OFFLINE: '1',
    NODE_ENV: 'production' as const,
    GOOGLE_SERVICES_FILE: './fromGoogle.json',
  }
  const args = ['node_modules/expo/bin/cli', 'prebuild', '--no-install']
  // Rejects if prebuild exits with an error, so no test runs on a project that is half done. The
  // timeout below is five minutes.
  await run(process.execPath, args, { cwd: folder, env })
}, 300_000)

// This deletes the link to `node_modules`, not the packages behind it.
afterAll(() => rm(folder, { recursive: true, force: true }))

test('the app gets the Android permissions and services that it needs, and nothing else', () => {
  // A package can ask with either tag. The second one applies from Android 6 on.
  const permissions = ['uses-permission', 'uses-permission-sdk-23'].flatMap(findInManifests)
  const names = permissions.map(permission => permission.getAttribute('android:name'))
  // Several packages can ask for the same permission, so duplicates are dropped. Sorting makes the
  // order of the manifests irrelevant.
  expect([...new Set(names)].sort()).toEqual([
    'android.permission.ACCESS_BACKGROUND_LOCATION',
    'android.permission.ACCESS_COARSE_LOCATION',
    'android.permission.ACCESS_FINE_LOCATION',
    'android.permission.ACCESS_NETWORK_STATE',
    'android.permission.ACCESS_WIFI_STATE',
    'android.permission.BLUETOOTH',
    'android.permission.BLUETOOTH_ADMIN',
    'android.permission.BLUETOOTH_CONNECT',
    'android.permission.BLUETOOTH_SCAN',
    'android.permission.CAMERA',
    'android.permission.CHANGE_NETWORK_STATE',
    'android.permission.FOREGROUND_SERVICE',
    'android.permission.FOREGROUND_SERVICE_CONNECTED_DEVICE',
    'android.permission.FOREGROUND_SERVICE_LOCATION',
    'android.permission.INTERNET',
    'android.permission.MODIFY_AUDIO_SETTINGS',
    'android.permission.POST_NOTIFICATIONS',
    // Without this, Android ends the app as soon as the service for guidance reports a position.
    'android.permission.RECEIVE_BOOT_COMPLETED',
    'android.permission.WAKE_LOCK',
    // Before Android 10, photos from the camera require this.
    'android.permission.WRITE_EXTERNAL_STORAGE',
  ])

  const services = findInManifests('service')
  const types = services.map(service => service.getAttribute('android:foregroundServiceType'))
  // Services without a type are left out. The rest isn't sorted: services from the app's manifest
  // come before those of packages.
  expect(types.filter(Boolean)).toEqual(['connectedDevice', 'location'])

  // Without these queries, Android hides the voices, the camera and the browser from the app.
  const queries = findInManifests('queries').map(String).join()
  // `String` turns an element into its XML, so this also finds names in nested intents.
  expect(queries).toContain('android.intent.action.TTS_SERVICE')
  expect(queries).toContain('android.media.action.IMAGE_CAPTURE')
  expect(queries).toContain('android.intent.action.VIEW')
})

test('the app gets the iOS permissions that it needs, and nothing else', () => {
  const info = readProperties('Info.plist')
  expect(info.UIBackgroundModes).toEqual([
    'audio',
    'bluetooth-central',
    'location',
    'remote-notification',
  ])
  const reasons = Object.entries(info).filter(([name]) => name.endsWith('UsageDescription'))
  expect(reasons.map(([name]) => name).sort()).toEqual([
    'NSBluetoothAlwaysUsageDescription',
    'NSCameraUsageDescription',
    'NSLocationAlwaysAndWhenInUseUsageDescription',
    'NSLocationWhenInUseUsageDescription',
    // The app never asks for these two, but the store requires a text for everything that a package
    // could ask for.
    'NSMicrophoneUsageDescription',
    'NSMotionUsageDescription',
    // Without this, "Save Image" in the list for sharing ends the app.
    'NSPhotoLibraryAddUsageDescription',
    'NSPhotoLibraryUsageDescription',
  ])
  // Each value is a list of lines, and this takes the first one.
  for (const [, [reason]] of reasons) expect(reason).toMatch(/^Korvanta /)
  expect(Object.keys(readProperties('Korvanta.entitlements'))).toEqual(['aps-environment'])
})

// Without this, an app that is built with the current tools closes as soon as it is opened.
test('iOS gives the app its window as a scene', () => {
  // The value is a nested dictionary, which `readProperties` flattens to lines of text. Joined,
  // they can be searched at any depth.
  const manifest = readProperties('Info.plist').UIApplicationSceneManifest.join()
  expect(manifest).toContain('EXExpoAppSceneDelegate')
})

test("Android's build includes speech that doesn't end with the window", async () => {
  const args = ['node_modules/expo-modules-autolinking/bin/expo-modules-autolinking.js', 'resolve']
  // Without `cwd`, this runs in the app's own folder and not in the copy.
  const resolving = run(process.execPath, [...args, '--platform', 'android', '--json'])
  const { configuration, modules } = JSON.parse((await resolving).stdout)
  // The check of the source below only means something if the build compiles that source.
  expect(configuration.buildFromSource).toContain('expo-speech')
  const speech = modules.find(({ packageName }: Package) => packageName === 'expo-speech')
  const source = join(speech.projects[0].sourceDir, 'src/main/java/expo/modules/speech')
  // An Expo module uses `OnActivityDestroys` to run code when its window is destroyed. If an
  // update of the package brings it back, this fails.
  expect(readFileSync(join(source, 'SpeechModule.kt'), 'utf8')).not.toContain('OnActivityDestroys')
})

test("Android's build finds Google's file for push messages", () => {
  expect(existsSync(join(folder, 'android/app/google-services.json'))).toBe(true)
})

test('the icons have the sizes that phones require', () => {
  // The store rejects transparent icons.
  const ios = 'ios/Korvanta/Images.xcassets/AppIcon.appiconset/App-Icon-1024x1024@1x.png'
  expect(measure(ios)).toEqual({ width: 1024, height: 1024, isTransparent: false })
  const android = 'android/app/src/main/res'
  // At xxxhdpi, a dp is 4 pixels: an icon of 48 dp has 192, and a foreground of 108 dp has 432.
  expect(measure(`${android}/mipmap-xxxhdpi/ic_launcher.webp`).width).toBe(192)
  expect(measure(`${android}/mipmap-xxxhdpi/ic_launcher_foreground.webp`).width).toBe(432)

  for (const name of ['ic_notification', 'notification_icon']) {
    const notice = read(`${android}/drawable/${name}.xml`)
    expect(notice.getAttribute('android:width')).toBe('24dp')
  }
  const icons = findInManifests('meta-data').map(item => item.getAttribute('android:resource'))
  expect(icons.filter(icon => icon === '@drawable/ic_notification')).toHaveLength(2)
})

/**
 * A relative path starts at `folder`, while an absolute one, such as that of a package's manifest,
 * stays as it is.
 */
const read = (path: string) =>
  new DOMParser().parseFromString(readFileSync(resolve(folder, path), 'utf8'), 'text/xml')
    .documentElement!

/**
 * Returns the elements with this tag. Android's build merges the packages' manifests into the
 * app's, which can remove elements.
 */
function findInManifests(tag: string) {
  const find = (path: string) => Array.from(read(path).getElementsByTagName(tag))
  const isRemoved = (element: Element) => element.getAttribute('tools:node') === 'remove'
  const getName = (element: Element) => element.getAttribute('android:name') ?? ''

  const ours = find('android/app/src/main/AndroidManifest.xml')
  // These are compared by their ends: a package's '.SyncService' counts as removed if the app
  // removes 'com.sample.SyncService'. An element without a name is compared as a space, because
  // every string ends with an empty one and the element would be lost.
  const removed = ours.filter(isRemoved).map(getName)
  // A package may leave out the start of a name.
  const theirs = findPackages()
    .map(name => resolve('node_modules', name, 'android/src/main/AndroidManifest.xml'))
    .filter(path => existsSync(path))
    .flatMap(find)
    .filter(element => !removed.some(name => name.endsWith(getName(element) || ' ')))
  // The app's own elements marked with "remove" are instructions for the merge, so they don't
  // count either.
  return [...ours.filter(element => !isRemoved(element)), ...theirs]
}

const findPackages = () =>
  readdirSync('node_modules').flatMap(name =>
    name.startsWith('@')
      ? readdirSync(join('node_modules', name)).map(part => join(name, part))
      : name,
  )

/** Returns the texts of each property in one of iOS's property lists. */
function readProperties(file: string): Record<string, string[]> {
  // The first `dict` is the outermost one. Only its direct children are read, so keys of nested
  // dictionaries don't appear as properties.
  const [list] = Array.from(read(`ios/Korvanta/${file}`).getElementsByTagName('dict'))
  const keys = Array.from(list.childNodes).filter(({ nodeName }) => nodeName === 'key')
  return Object.fromEntries(
    keys.map(key => {
      // A key's value is the next element after it, with white space in between. An array with
      // 'audio' and 'location' on separate lines becomes ['audio', 'location'], and a single text
      // becomes a list of one.
      let value = key.nextSibling!
      while (value.nodeName === '#text') value = value.nextSibling!
      return [key.textContent, value.textContent!.trim().split(/\s*\n\s*/)]
    }),
  )
}

/**
 * Reads fixed positions of a PNG header, so the content has to be PNG, whatever the file's name
 * ends with. Width and height are big-endian: the bytes 0, 0, 4, 0 mean 1024. Byte 25 is the color
 * type, where 4 is gray with alpha and 6 is RGB with alpha.
 */
function measure(path: string) {
  const header = readFileSync(join(folder, path))
  const hasAlpha = [4, 6].includes(header[25])
  return {
    width: header.readUInt32BE(16),
    height: header.readUInt32BE(20),
    isTransparent: hasAlpha,
  }
}
