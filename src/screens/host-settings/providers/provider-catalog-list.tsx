/*
 * Offers the catalog entries that a host's snapshot does not hold, narrowed by a search, and
 * passes the pressed one to the parent. What is offered is not kept in state: each render works it
 * out from the catalog, the snapshot and the query. A press runs from the row through install,
 * which remembers the id, to onInstall. The answer comes back by two ways: installingProviderId
 * makes the row's button busy, and a snapshot that holds the id takes the row out and may clear
 * the search.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { ACP_PROVIDER_CATALOG, type AcpProviderCatalogEntry } from "@/providers/catalog/acp-provider-catalog";
import { SvgDrawing } from "@/providers/icons/svg-provider-icon";
import { useProvidersSnapshot } from "@/providers/snapshot/use-providers-snapshot";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { PackagePlus } from "@/ui/icons";
import { SearchInput } from "@/ui/text-input/search-input";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsNotice } from "@/ui/settings-rows/settings-notice";
import { settingsStyles } from "@/ui/settings-rows/settings-styles";

interface Props {
  serverId: string;
  /** The one that is being added. */
  installingProviderId: string | null;
  onInstall: (entry: AcpProviderCatalogEntry) => void;
}

/**
 * A blank query matches every entry, since each text includes the empty string. The query is
 * looked for as one piece in each text by itself: " Open Co " becomes "open co" and matches
 * "OpenCode" in no field, but "Open Code" in any.
 */
export function matchesSearch({ title, id, description }: AcpProviderCatalogEntry, query: string): boolean {
  const wanted = query.trim().toLowerCase();
  return [title, id, description].some((text) => text.toLowerCase().includes(wanted));
}

/** The agents that the app knows and the host does not have yet. */
export function ProviderCatalogList({ serverId, installingProviderId, onInstall }: Props) {
  const { t } = useTranslation();
  const { entries } = useProvidersSnapshot(serverId, { cwd: null });
  const [query, setQuery] = useState("");
  // The input is given no value, only this number as its reset key, so emptying the query alone
  // would not tell it that its text is to go.
  const [clearings, setClearings] = useState(0);
  const [chosenId, setChosenId] = useState<string | null>(null);
  // Until the snapshot has entries this set is empty, and the whole catalog is offered. An entry
  // counts as present whatever its status is.
  const present = new Set(entries?.map(({ provider }) => provider));
  const offered = ACP_PROVIDER_CATALOG.filter((entry) => !present.has(entry.id) && matchesSearch(entry, query));
  // Runs while rendering, so React renders again with the new state before it draws the rows.
  // Setting chosenId to null makes the condition false the next time, without which this would
  // repeat without end. If the query matched only the added agent, offered is now empty, the query
  // becomes "" and clearings goes from 0 to 1; if another match is left, the search stays as it
  // is.
  if (chosenId !== null && present.has(chosenId)) {
    setChosenId(null);
    if (offered.length === 0) {
      // The search has done its work, and would only say that there is nothing.
      setQuery("");
      setClearings(clearings + 1);
    }
  }
  // Only the entry pressed last is watched. A provider that reaches the host without a press here
  // leaves the search alone.
  const install = (entry: AcpProviderCatalogEntry) => {
    setChosenId(entry.id);
    onInstall(entry);
  };
  return (
    <>
      <SearchInput placeholder={t("providerCatalog.search")} resetKey={clearings} onChangeText={setQuery} />
      {offered.length === 0 ? (
        <SettingsNotice>{t("providerCatalog.noProviders")}</SettingsNotice>
      ) : (
        <SettingsCard>
          {offered.map((entry) => (
            <CatalogRow
              key={entry.id}
              entry={entry}
              installing={entry.id === installingProviderId}
              onInstall={install}
            />
          ))}
        </SettingsCard>
      )}
    </>
  );
}

interface RowProps extends Pick<Props, "onInstall"> {
  entry: AcpProviderCatalogEntry;
  installing: boolean;
}

/**
 * The busy look follows the parent's installingProviderId and not the press itself. An empty
 * description gives way to the id, and an entry without a drawing gets the package icon.
 */
function CatalogRow({ entry, installing, onInstall }: RowProps) {
  const { t } = useTranslation();
  const { id, title, version, description, installLink, iconSvg } = entry;
  const { foreground } = useUnistyles().theme.colors;
  return (
    <View testID={`provider-catalog-${id}`} style={[settingsStyles.row, styles.row]}>
      <View style={styles.icon}>
        {iconSvg ? (
          <SvgDrawing svg={iconSvg} size={24} color={foreground} />
        ) : (
          <PackagePlus size={20} color={foreground} />
        )}
      </View>
      <View style={styles.texts}>
        <View style={styles.title}>
          <Text numberOfLines={1} style={[settingsStyles.rowTitle, styles.name]}>
            {title}
          </Text>
          <Text numberOfLines={1} style={styles.muted}>
            {version}
          </Text>
        </View>
        <Text style={styles.muted}>{description || id}</Text>
        <ExternalLink
          href={installLink}
          label={t("providerCatalog.actions.installInstructions")}
          accessibilityLabel={t("providerCatalog.actions.installInstructionsFor", { provider: title })}
        />
      </View>
      <Button
        size="sm"
        variant="default"
        style={styles.add}
        loading={installing}
        accessibilityLabel={`${t("providerCatalog.actions.add")} ${title}`}
        onPress={() => onInstall(entry)}
      >
        {t(installing ? "providerCatalog.actions.adding" : "providerCatalog.actions.add")}
      </Button>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  row: { gap: spacing[3] },
  icon: { width: 36, height: 36, alignItems: "center", justifyContent: "center" },
  texts: { flex: 1, minWidth: 0, gap: spacing[0.5], alignItems: "flex-start" },
  title: { flexDirection: "row", alignItems: "baseline", gap: spacing[2], maxWidth: "100%" },
  name: { flexShrink: 1, ...text.bodyStrong },
  muted: { flexShrink: 1, maxWidth: "100%", color: colors.foregroundMuted, ...text.caption },
  add: { minWidth: 92 },
}));
