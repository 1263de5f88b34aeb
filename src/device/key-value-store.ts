import AsyncStorage from "@react-native-async-storage/async-storage";
import type { ListableKeyValueStore } from "@/base/key-value-store";

/** Small texts that outlive the app: preferences, saved hosts, layouts. */
export const keyValueStore: ListableKeyValueStore = AsyncStorage;
