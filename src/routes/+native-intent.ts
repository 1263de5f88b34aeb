import type { NativeIntent } from "expo-router";
import { isConnectionLink } from "@/host-runtime/addresses/is-connection-link";

/** A link that names a host is no address of a screen: the app opens as usual, and asks about the host there. */
export const redirectSystemPath: NonNullable<NativeIntent["redirectSystemPath"]> = ({ path }) =>
  isConnectionLink(path) ? "/" : path;
