import { getProviderIcon } from "@/providers/icons/get-provider-icon";
import { SquareTerminal } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";

/** A profile's icon, or that of a plain terminal. */
export function TerminalProfileIcon({ iconKey, size = 14 }: { iconKey?: string | undefined; size?: number }) {
  const icon = iconKey ? getProviderIcon(iconKey) : SquareTerminal;
  return <ThemedIcon icon={icon} size={size} color={foregroundMuted} />;
}
