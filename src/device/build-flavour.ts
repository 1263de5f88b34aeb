import Constants from "expo-constants";

const extra = Constants.expoConfig?.extra;

/** Made for the F-Droid store, which takes no app that scans codes with closed libraries. */
export const isFdroidBuild = extra?.["fdroidBuild"] === true;

/** Made to be measured: what the app does is marked in the phone's performance trace. */
export const isProfileBuild = extra?.["profileBuild"] === true;

/** The relay that is run for the users of this build, as host and port. */
export const hostedRelayEndpoint: unknown = extra?.["hostedRelayEndpoint"];
