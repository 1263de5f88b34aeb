import { useTranslation } from "react-i18next";
import { useFetchQuery } from "@/replica/server-data/use-server-data";
import { buildForgeSearchQueryOptions, type ForgeSearch } from "./forge-search-query";

/** The issues and change requests that the host finds on its forge. While it looks, what it found last stays. */
export function useForgeSearchQuery(search: Omit<ForgeSearch, "hostDisconnectedMessage">) {
  const { t } = useTranslation();
  const hostDisconnectedMessage = t("workspace.terminal.hostDisconnected");
  return useFetchQuery(buildForgeSearchQueryOptions({ ...search, hostDisconnectedMessage }));
}
