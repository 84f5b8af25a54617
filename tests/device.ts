/*
 * Builds fake native modules on plain Node: a storage held in a map and an app state that the test
 * moves by hand, next to mocks with fixed answers. The modules come back keyed by import name, and
 * the storage in them is the same object that the caller gets, so a test can seed or read what the
 * app stores.
 */
import { createHash, randomBytes } from 'node:crypto'

/** What the app asks of a phone, as far as its state and services need it when they run in plain Node. */
export function fakeDevice() {
  const stored = new Map<string, string>()
  const storage = {
    // A key that was never set gives null, not undefined, as AsyncStorage does.
    getItem: async (key: string) => stored.get(key) ?? null,
    setItem: async (key: string, value: string) => void stored.set(key, value),
    removeItem: async (key: string) => void stored.delete(key),
    getAllKeys: async () => [...stored.keys()],
    multiGet: async (keys: string[]) => keys.map(key => [key, stored.get(key) ?? null]),
    multiRemove: async (keys: string[]) => void keys.map(key => stored.delete(key)),
    clear: async () => stored.clear(),
  }

  const appStateListeners = new Set<(state: string) => void>()
  const AppState = {
    currentState: 'active',
    // The event name is ignored: a listener for any event hears the state changes until its remove
    // is called.
    addEventListener: (_event: string, listener: (state: string) => void) => {
      appStateListeners.add(listener)
      return { remove: () => appStateListeners.delete(listener) }
    },
  }

  const modules: Record<string, object> = {
    '@react-native-async-storage/async-storage': { __esModule: true, default: storage },
    'react-native': {
      AppState,
      Platform: { OS: 'android', Version: 34, select: (options: Record<string, unknown>) => options.android },
      Alert: { alert: jest.fn() },
      Share: { share: jest.fn(async () => ({ action: 'sharedAction' })), sharedAction: 'sharedAction' },
      Linking: { openURL: jest.fn(async () => true) },
    },
    'expo-clipboard': { setStringAsync: jest.fn(async () => true) },
    'expo-constants': { __esModule: true, default: { expoConfig: {} } },
    'expo-crypto': {
      getRandomBytes: randomBytes,
      CryptoDigestAlgorithm: { SHA256: 'sha256' },
      // The algorithm goes straight to Node's createHash, so the value of SHA256 above has to be a
      // name that Node knows.
      digestStringAsync: async (algorithm: string, text: string) =>
        createHash(algorithm).update(text).digest('hex'),
    },
    'expo-device': { isDevice: true, osName: 'Android', modelName: 'Test phone' },
    'expo-file-system': { File: class {} },
    'expo-image-manipulator': {},
    'expo-image-picker': {},
    'expo-notifications': {
      AndroidImportance: { DEFAULT: 3, HIGH: 4, MAX: 5 },
      AndroidNotificationPriority: { HIGH: 'high', MAX: 'max' },
      setNotificationHandler: jest.fn(),
      setNotificationChannelAsync: jest.fn(async () => null),
      getPermissionsAsync: jest.fn(async () => ({ status: 'denied', granted: false })),
      requestPermissionsAsync: jest.fn(async () => ({ status: 'denied', granted: false })),
      getExpoPushTokenAsync: jest.fn(async () => ({ data: 'ExponentPushToken[test]' })),
      scheduleNotificationAsync: jest.fn(async () => 'id'),
    },
  }

  return {
    storage,
    modules,
    /** Puts the app in the background ('background') or back in front ('active'). */
    setAppState: (state: string) => {
      // Set before the listeners run, so that one that reads currentState sees the same state as
      // its argument.
      AppState.currentState = state
      for (const listener of appStateListeners) listener(state)
    },
  }
}
