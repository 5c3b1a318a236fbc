// biome-ignore-all lint/suspicious/noReactNativeDeepImports: the whole needs native modules.
// What React Native sets up on a phone, without its screens and native modules.
import 'react-native/Libraries/Core/setUpGlobals'
import 'react-native/Libraries/Core/setUpPerformance'
import 'react-native/Libraries/Core/polyfillPromise'
import 'react-native/Libraries/Core/setUpRegeneratorRuntime'
import 'react-native/Libraries/Core/setUpXHR'
import 'react-native/Libraries/Core/setUpNavigator'
import { Blob } from './node/web'

// What the phone's own holds is outside of the engine.
Object.defineProperty(globalThis, 'Blob', { value: Blob, writable: true, configurable: true })
