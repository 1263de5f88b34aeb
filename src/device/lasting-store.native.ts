/** For what people type. A phone has it on the disk at once. */
export { keyValueStore as lastingStore } from "./key-value-store";
