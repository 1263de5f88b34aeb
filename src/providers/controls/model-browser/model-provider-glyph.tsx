/*
 * Looks up a provider's icon for the given host and draws it in one of two theme colours, muted
 * unless the caller asks for the foreground.
 */
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useProviderIcon } from "../../icons/use-provider-icon";

interface Props {
  provider: string;
  serverId: string | null;
  size: number;
  tone?: "muted" | "foreground";
}

/** The icon of a provider, as its host knows it. */
export function ModelProviderGlyph({ provider, serverId, size, tone = "muted" }: Props) {
  const icon = useProviderIcon(provider, serverId);
  return <ThemedIcon icon={icon} size={size} color={tone === "muted" ? foregroundMuted : foreground} />;
}
