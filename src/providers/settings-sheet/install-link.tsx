import { useQuery } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { ExternalLink } from "@/ui/controls/external-link";

/** By built-in provider, where the program can be had that hosts start for it. */
const builtinLinks: ReadonlyMap<string, string> = new Map([
  ["claude", "https://github.com/agentclientprotocol/claude-agent-acp"],
  ["codex", "https://github.com/zed-industries/codex-acp"],
  ["copilot", "https://github.com/github/copilot-cli"],
  ["opencode", "https://opencode.ai"],
  ["pi", "https://github.com/svkozak/pi-acp"],
  ["omp", "https://omp.sh"],
]);

/** Leads to where an agent's makers say how to install it; nothing for one that the app does not know. */
export function InstallLink({ provider, name }: { provider: string; name: string }) {
  const { t } = useTranslation();
  // The catalogue is large, and needed only where something is missing.
  const { data } = useQuery({
    queryKey: ["install-link", provider],
    queryFn: async () => {
      const { ACP_PROVIDER_CATALOG } = await import("../catalog/acp-provider-catalog");
      return ACP_PROVIDER_CATALOG.find(({ id }) => id === provider)?.installLink ?? null;
    },
    enabled: !builtinLinks.has(provider),
    staleTime: Infinity,
  });
  const href = builtinLinks.get(provider) ?? data;
  if (!href) return null;
  return (
    <ExternalLink
      href={href}
      label={t("providerCatalog.actions.installInstructions")}
      accessibilityLabel={t("providerCatalog.actions.installInstructionsFor", { provider: name })}
    />
  );
}
