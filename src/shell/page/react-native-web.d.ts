/**
 * Describes just what the adjustment of releases needs from this inner module of React Native for
 * the web: the bank it reads and the method it replaces.
 */
declare module "react-native-web/dist/modules/useResponderEvents/ResponderTouchHistoryStore" {
  export class ResponderTouchHistoryStore {
    /** By the touch's identifier; a mouse has 0. */
    get touchHistory(): { touchBank: readonly (object | undefined)[] };
    /**
     * A property with a declared `this`: it can be assigned on the prototype, and whoever keeps
     * the old function has to call it with the store.
     */
    recordTouchTrack: (
      this: ResponderTouchHistoryStore,
      type: string,
      event: { changedTouches: readonly { identifier: number }[] },
    ) => void;
  }
}
