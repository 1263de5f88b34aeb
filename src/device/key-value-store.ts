import AsyncStorage from "@react-native-async-storage/async-storage";
import type { BulkKeyValueStore } from "@/base/key-value-store";

/** Small texts that outlive the app: preferences, saved hosts, layouts. */
export const keyValueStore: BulkKeyValueStore = AsyncStorage;
