import { isFdroidBuild } from "@/device/build-flavour";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { isNative } from "@/device/platform";
import { ClipboardPaste, Link, QrCode, SquareTerminal } from "@/ui/icons";

/** The ways to add a host. */
export const connectionMethods = {
  direct: { key: "direct-connection", icon: Link },
  remoteSsh: { key: "remote-ssh", icon: SquareTerminal },
  scanQr: { key: "scan-qr", icon: QrCode },
  pasteLink: { key: "paste-pairing-link", icon: ClipboardPaste },
} as const;

export type ConnectionMethod = keyof typeof connectionMethods;

/** The ways to connect that this device has, in the order of a menu. */
export function listConnectionMethods(): ConnectionMethod[] {
  return [
    "direct",
    ...(isDesktopShellRuntime() ? (["remoteSsh"] as const) : []),
    ...(isNative && !isFdroidBuild ? (["scanQr"] as const) : []),
    "pasteLink",
  ];
}

/** The same in the order of a first start: a phone begins with its camera. */
export function listFirstConnectionMethods(): ConnectionMethod[] {
  const methods = listConnectionMethods();
  return methods.includes("scanQr") ? ["scanQr", ...methods.filter((method) => method !== "scanQr")] : methods;
}
