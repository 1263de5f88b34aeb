/*
 * Lists the saved hosts with a button to open each, and holds the flow for adding another. That
 * flow opens from the button in the section header or from an addHost route parameter. The
 * parameter is compared with the last one seen, so it opens the flow when it changes and does not
 * force it open again after closing.
 */
import { router, useLocalSearchParams } from "expo-router";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { HostStatusDotSlot } from "@/chrome/host-status-dot";
import { useHosts } from "@/host-runtime/use-hosts";
import { buildSettingsHostRoute } from "@/navigation/settings-routes";
import { Button } from "@/ui/controls/button";
import { Plus } from "@/ui/icons";
import { SettingsCard } from "@/ui/settings-rows/settings-card";
import { SettingsRow } from "@/ui/settings-rows/settings-row";
import { SettingsSection } from "@/ui/settings-rows/settings-section";
import { AddHostFlow } from "../hosts/add-host-flow";
import { SettingsPage } from "./settings-page";

/** The saved hosts, and the way to one more. Stands in for the app's own settings until they are built. */
export function HostsScreen() {
  const { t } = useTranslation();
  const hosts = useHosts();
  const { addHost } = useLocalSearchParams<{ addHost?: string }>();
  // The parameter as last seen, kept to notice a change. Closing the flow leaves it alone.
  const [request, setRequest] = useState(addHost);
  const [isAdding, setAdding] = useState(addHost !== undefined);
  // Sets state during render, which React answers by rendering again at once; storing the new
  // value first makes the condition false then. For example, going from undefined to "1" opens the
  // flow, going back to undefined just updates the memory, and a later "1" opens it again.
  if (request !== addHost) {
    setRequest(addHost);
    if (addHost !== undefined) setAdding(true);
  }
  // Lives in the section header, so it is there even when the list is empty and the card below is
  // left out.
  const add = (
    <Button size="sm" variant="outline" leftIcon={Plus} onPress={() => setAdding(true)}>
      {t("settings.addHost")}
    </Button>
  );
  return (
    <SettingsPage kind="root" title={t("settings.title")}>
      <SettingsSection title={t("settings.hosts")} trailing={add}>
        {hosts.length > 0 && (
          <SettingsCard>
            {hosts.map(({ serverId, label }) => (
              <SettingsRow key={serverId} label={label} labelAccessory={<HostStatusDotSlot serverId={serverId} />}>
                <Button
                  size="sm"
                  variant="outline"
                  accessibilityLabel={t("settings.openHost", { host: label })}
                  onPress={() => router.push(buildSettingsHostRoute(serverId))}
                >
                  {t("settings.open")}
                </Button>
              </SettingsRow>
            ))}
          </SettingsCard>
        )}
      </SettingsSection>
      <AddHostFlow visible={isAdding} onClose={() => setAdding(false)} />
    </SettingsPage>
  );
}
