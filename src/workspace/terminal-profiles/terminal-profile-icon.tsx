import { useUnistyles } from "react-native-unistyles";
import { getProviderIcon } from "@/providers/icons/get-provider-icon";
import { SquareTerminal } from "@/ui/icons";

/** A profile's icon, or that of a plain terminal. */
export function TerminalProfileIcon({ iconKey, size = 14 }: { iconKey?: string | undefined; size?: number }) {
  const { colors } = useUnistyles().theme;
  const Icon = iconKey ? getProviderIcon(iconKey) : SquareTerminal;
  return <Icon size={size} color={colors.foregroundMuted} />;
}
