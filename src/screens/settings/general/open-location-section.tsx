/*
 * Shows one select for each kind of thing that can open a tab, and writes each change straight to
 * the app settings. Three shapes of setting meet here: a flag per source, a named place for pull
 * requests and a behavior for service addresses. SourceRow turns the flag into a named place, so
 * that OpenLocationRow can draw it and the pull request row alike.
 */
import { useTranslation } from "react-i18next";
import type { OpenInSidePanePreferences } from "@/ui/settings/client-settings";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { SettingsSelect } from "@/ui/settings-rows/settings-select";
import { updateSettings } from "@/ui/settings/use-app-settings";
import { useSettings } from "@/ui/settings/use-settings";

type Source = keyof OpenInSidePanePreferences;
type Destination = "main" | "side" | "explorer";

/**
 * This is also the order of the rows. The type checks that each entry is a known source, not that
 * the list is complete: a key added to the preferences gets no row until it is added here.
 */
const sources: readonly Source[] = ["explorerFiles", "diffs", "chatFiles", "diffFiles", "subagents"];

/** Where a new tab comes to stand, by what it was opened from. */
export function OpenLocationSection() {
  const { t } = useTranslation();
  return (
    <SettingsSection title={t("settings.layout.openInSidePane.title")}>
      <SettingsCard>
        {sources.map((source) => (
          <SourceRow key={source} source={source} />
        ))}
        <OpenLocationRow
          source="pullRequests"
          destinations={["main", "side", "explorer"]}
          destination={useSettings((settings) => settings.pullRequestOpenLocation)}
          onDestinationChange={(location) => void updateSettings({ pullRequestOpenLocation: location })}
        />
        <ServiceUrlRow />
      </SettingsCard>
    </SettingsSection>
  );
}

function SourceRow({ source }: { source: Source }) {
  // The setting is a flag, so true is shown as "side" and false as "main", and choosing "side"
  // stores true again. A third place could not be stored this way, which is why "explorer" is not
  // offered here. The update takes the current preferences and copies them, so that changing one
  // source keeps the others.
  const isBeside = useSettings((settings) => settings.openInSidePane[source]);
  return (
    <OpenLocationRow
      source={source}
      destinations={["main", "side"]}
      destination={isBeside ? "side" : "main"}
      onDestinationChange={(destination) =>
        void updateSettings(({ openInSidePane }) => ({
          openInSidePane: { ...openInSidePane, [source]: destination === "side" },
        }))
      }
    />
  );
}

/**
 * Offered ties the three fields together: a row that lists "main" and "side" can neither show nor
 * report "explorer".
 */
interface RowProps<Offered extends Destination> {
  source: Source | "pullRequests";
  destinations: readonly Offered[];
  destination: Offered;
  onDestinationChange: (destination: Offered) => void;
}

function OpenLocationRow<Offered extends Destination>({
  source,
  destinations,
  destination,
  onDestinationChange,
}: RowProps<Offered>) {
  const { t } = useTranslation();
  // The key is built from the value, so a new destination needs a text of the same name.
  const labelOf = (value: Destination) => t(`settings.layout.openInSidePane.destinations.${value}`);
  return (
    <SettingsSelect
      label={t(`settings.layout.openInSidePane.sources.${source}.label`)}
      value={destination}
      options={destinations.map((value) => ({ value, label: labelOf(value) }))}
      onValueChange={onDestinationChange}
    />
  );
}

function ServiceUrlRow() {
  // The labels are written out because value and key differ: "in-app" has its text under "inApp".
  const { t } = useTranslation();
  return (
    <SettingsSelect
      label={t("settings.layout.openInSidePane.sources.serviceUrls.label")}
      value={useSettings((settings) => settings.serviceUrlBehavior)}
      options={[
        { value: "ask", label: t("settings.general.serviceUrls.options.ask") },
        { value: "in-app", label: t("settings.general.serviceUrls.options.inApp") },
        { value: "external", label: t("settings.general.serviceUrls.options.external") },
      ]}
      onValueChange={(serviceUrlBehavior) => void updateSettings({ serviceUrlBehavior })}
    />
  );
}
