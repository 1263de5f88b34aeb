import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { requireClient } from "@/session/require-client";
import { useOpening } from "@/ui/sheets/use-opening";

/** The host's report about a provider, made anew each time that it is opened. */
export function useProviderDiagnostic(serverId: string, provider: string, isOpen: boolean) {
  const { t } = useTranslation();
  const { key } = useOpening(isOpen);
  const { data, error, isFetching, refetch } = useHostQuery(serverId, {
    // A report that comes after the sheet has closed must not be there at the next opening.
    queryKey: ["providerDiagnostic", serverId, provider, key],
    enabled: isOpen,
    gcTime: 0,
    dataShape: "value",
    staleTimeMs: 0,
    retry: false,
    queryFn: async () => (await requireClient(serverId).getProviderDiagnostic(provider)).diagnostic,
  });
  const failure = error && (toErrorMessage(error) || t("settings.providers.diagnostic.failedToFetch"));
  return { text: failure ?? data ?? "", isRunning: isFetching, run: () => void refetch() };
}
