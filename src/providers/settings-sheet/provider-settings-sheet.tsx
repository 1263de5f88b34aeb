/*
 * Puts together the sheet of one provider: a search header, the list of models, a footer, and two
 * further sheets for adding a model and for a diagnosis. One call of the settings hook feeds the
 * list, the footer and the add sheet, so that they show the same state. The search text and the
 * open sub-sheet are kept here and cleared at each opening.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useOpening } from "@/ui/sheets/use-opening";
import { AddCustomModelSheet } from "./add-custom-model-sheet";
import { DiagnosticSheet } from "./diagnostic-sheet";
import { ProviderModels } from "./provider-models";
import { ProviderSheetFooter } from "./provider-sheet-footer";
import { useProviderSettings } from "./use-provider-settings";

interface Props {
  serverId: string;
  provider: string;
  visible: boolean;
  onClose: () => void;
}

/** What a provider of a host offers, what the person has added to it, and what ails it. */
export default function ProviderSettingsSheet({ serverId, provider, visible, onClose }: Props) {
  const { t } = useTranslation();
  // Visibility serves as the active flag: the snapshot is queried only while the sheet is open.
  const settings = useProviderSettings(serverId, provider, visible);
  const [search, setSearch] = useState("");
  // One value for both sub-sheets, so they can't be open together. Each also needs the main sheet
  // to be visible and so closes with it.
  const [subSheet, setSubSheet] = useState<"add" | "diagnostic" | null>(null);
  // The search field is given no value, only a change handler, so clearing the state would not
  // empty it by itself: the key of the opening is passed on for that. The footer uses the same key
  // to restart its time label.
  const { key } = useOpening(visible, () => {
    setSearch("");
    setSubSheet(null);
  });
  const closeSubSheet = () => setSubSheet(null);
  return (
    <>
      <AdaptiveModalSheet
        testID="provider-settings-sheet"
        visible={visible}
        onClose={onClose}
        snapPoints={["65%", "92%"]}
        desktopMaxWidth={600}
        scrollable={false}
        header={{
          title: settings.title,
          search: {
            onChange: setSearch,
            placeholder: t("settings.providers.models.searchPlaceholder"),
            resetKey: key,
            testID: "provider-settings-search",
          },
        }}
        footer={
          <ProviderSheetFooter
            settings={settings}
            opening={key}
            onAddModel={() => setSubSheet("add")}
            onDiagnose={() => setSubSheet("diagnostic")}
          />
        }
      >
        <ProviderModels settings={settings} query={search.trim()} />
      </AdaptiveModalSheet>
      <AddCustomModelSheet settings={settings} visible={visible && subSheet === "add"} onClose={closeSubSheet} />
      <DiagnosticSheet
        serverId={serverId}
        provider={provider}
        visible={visible && subSheet === "diagnostic"}
        onClose={closeSubSheet}
      />
    </>
  );
}
