// biome-ignore-all lint/suspicious/noReactNativeDeepImports: the whole needs native modules.
// Sets up what React Native does on a phone, except for screens and native modules.
import 'react-native/Libraries/Core/setUpGlobals'
import 'react-native/Libraries/Core/setUpPerformance'
import 'react-native/Libraries/Core/polyfillPromise'
import 'react-native/Libraries/Core/setUpRegeneratorRuntime'
import 'react-native/Libraries/Core/setUpXHR'
import 'react-native/Libraries/Core/setUpNavigator'
import { Blob } from './node/web'

// The content of the phone's own Blob is stored outside of the engine.
Object.defineProperty(globalThis, 'Blob', { value: Blob, writable: true, configurable: true })
