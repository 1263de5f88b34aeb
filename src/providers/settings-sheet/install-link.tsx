import { useQuery } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { ExternalLink } from "@/ui/controls/external-link";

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
    staleTime: Infinity,
  });
  if (!data) return null;
  return (
    <ExternalLink
      href={data}
      label={t("providerCatalog.actions.installInstructions")}
      accessibilityLabel={t("providerCatalog.actions.installInstructionsFor", { provider: name })}
    />
  );
}
