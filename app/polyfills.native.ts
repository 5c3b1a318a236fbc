// Installs Temporal only where the engine has none of its own.
import 'temporal-polyfill/global'
import { uuid } from 'expo-modules-core'

// Of `crypto`, which the phone's engine lacks, the application needs only this.
globalThis.crypto ??= { randomUUID: uuid.v4 } as Crypto
