import { Image } from "react-native";
import type { DesktopOpenTarget } from "@/device/desktop-open-targets";
import { Folder, SquareTerminal } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/** How an application of the person's machine looks: by its own picture, where the desktop shell has one. */
export function EditorTargetIcon({ icon, size = 16 }: { icon: DesktopOpenTarget["icon"]; size?: number }) {
  if (icon?.kind === "image")
    return <Image source={{ uri: icon.dataUrl }} resizeMode="contain" style={{ width: size, height: size }} />;
  const isFolder = icon?.name === "folder";
  return <ThemedIcon icon={isFolder ? Folder : SquareTerminal} size={size} color={foregroundMuted} />;
}
