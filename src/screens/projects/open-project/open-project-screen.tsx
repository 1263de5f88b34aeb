/*
 * Lays out the start screen: the logo, what is wrong with the hosts, tiles for the first steps,
 * and links at the bottom. Each tile hands over to a flow that lives elsewhere, and those that
 * need a host go through the host chooser first. The only state kept here is whether the pairing
 * dialog is open. On wide screens it also opens the desktop list of workspaces, which takes over
 * the notices that narrow screens show here.
 */
import { router } from "expo-router";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { MenuHeader } from "@/chrome/header/menu-header";
import { TitlebarDragRegion } from "@/chrome/window/titlebar-drag-region";
import { useLocalDaemonServerId } from "@/host-runtime/desktop-daemon/use-local-daemon-server-id";
import { useHosts } from "@/host-runtime/use-hosts";
import { buildSettingsHostSectionRoute } from "@/navigation/settings-routes";
import { useOpenAddProject } from "@/navigation/use-add-project-flow";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { useHostChooser } from "@/screens/hosts/use-host-chooser";
import { FolderOpen, Inbox, Plug, Smartphone } from "@/ui/icons";
import { latePart } from "@/ui/late-part";
import { RuvakLogo } from "@/ui/ruvak-logo";
import { ScrollView } from "@/ui/scroll-view";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useImportSession } from "../import-session/use-import-session";
import { CommunityLinks } from "./community-links";
import { HomeTile } from "./home-tile";
import { HostError } from "./host-error";

/** Only the desktop shell has a use for it. */
const { Part: PairDeviceModal } = latePart(
  async () => (await import("@/screens/hosts/pair-device/pair-device-modal")).PairDeviceModal,
);
/** This notice can come late: it waits a moment anyway, in which most hosts answer. */
const { Part: HostAbsenceNotice } = latePart(
  async () => (await import("@/chrome/host-absence/host-absence-notice")).HostAbsenceNotice,
);
/**
 * It comes from the same module as the notice above, so the two share one download.
 */
const { Part: RefusedListNotice } = latePart(
  async () => (await import("@/chrome/host-absence/host-absence-notice")).RefusedListNotice,
);

/** The app's home while no workspace is open: the ways to get going. */
export function OpenProjectScreen() {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const hosts = useHosts();
  // Null means that this device has no local daemon to pair with; both the pairing tile and its
  // dialog are then left out.
  const localServerId = useLocalDaemonServerId();
  const openAddProject = useOpenAddProject();
  const importSession = useImportSession();
  const chooseHost = useHostChooser();
  // The dialog stays mounted as long as there is a local daemon, and this flag only switches its
  // visibility.
  const [isPairing, setPairing] = useState(false);

  // The workspaces are listed there, and nothing else is on this screen.
  useEffect(() => {
    // Runs on mount and again when the layout changes from compact to wide. A list that the user
    // closes stays closed until then, since nothing else triggers the effect.
    if (!isCompact) getPanelStore().getState().openDesktopAgentList();
  }, [isCompact]);

  // Errors are listed for each host at every width, the two notices only in the compact layout.
  // The first tile wraps openAddProject in a function of its own so that the press event does not
  // arrive as its argument.
  return (
    <View style={styles.screen}>
      <MenuHeader borderless />
      <View style={styles.body}>
        <TitlebarDragRegion />
        <ScrollView contentContainerStyle={styles.content}>
          <View style={styles.head}>
            <View style={styles.logo}>
              <RuvakLogo size={52} />
            </View>
            {hosts.map(({ serverId, label }) => (
              <HostError key={serverId} serverId={serverId} label={label} />
            ))}
            {/* Elsewhere the list of workspaces says what can be done about it. */}
            {isCompact && hosts.map(({ serverId }) => <HostAbsenceNotice key={serverId} serverId={serverId} />)}
            {isCompact && hosts.map(({ serverId }) => <RefusedListNotice key={serverId} serverId={serverId} />)}
          </View>
          <View style={styles.tiles}>
            <HomeTile
              accent
              icon={FolderOpen}
              title={t("openProject.tiles.addProject.title")}
              description={t("openProject.tiles.addProject.description")}
              onPress={() => openAddProject()}
            />
            <HomeTile
              icon={Inbox}
              title={t("openProject.tiles.importSession.title")}
              description={t("openProject.tiles.importSession.description")}
              onPress={importSession}
            />
            <HomeTile
              icon={Plug}
              title={t("openProject.tiles.setupProviders.title")}
              description={t("openProject.tiles.setupProviders.description")}
              onPress={() =>
                chooseHost({
                  // Runs once a host is known, so the route always has an id. It is pushed and not
                  // replaced, so going back returns to this screen.
                  onChooseHost: (serverId) => router.push(buildSettingsHostSectionRoute(serverId, "providers")),
                })
              }
            />
            {localServerId !== null && (
              <HomeTile
                icon={Smartphone}
                title={t("openProject.tiles.pairDevice.title")}
                description={t("openProject.tiles.pairDevice.description")}
                onPress={() => setPairing(true)}
              />
            )}
          </View>
        </ScrollView>
      </View>
      <View style={styles.links}>
        <CommunityLinks />
      </View>
      {localServerId !== null && (
        <PairDeviceModal serverId={localServerId} visible={isPairing} onClose={() => setPairing(false)} />
      )}
    </View>
  );
}

/** Two tiles side by side. */
const CONTENT_WIDTH = 452;

/**
 * Two tiles of 220 leave 12 of the 452 for the gap between them. If the tiles or spacing[3] grow
 * beyond that, each tile wraps onto a line of its own, so the numbers must change together. The
 * links add the bottom inset to their padding to stay clear of the system's bar.
 */
const styles = StyleSheet.create(({ colors, spacing }, { insets }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  body: { flex: 1, minHeight: 0 },
  content: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: { xs: "flex-start", md: "center" },
    gap: spacing[6],
    padding: spacing[4],
  },
  head: { width: "100%", maxWidth: CONTENT_WIDTH, gap: spacing[2] },
  logo: { alignItems: "center" },
  tiles: { flexDirection: "row", flexWrap: "wrap", gap: spacing[3], width: "100%", maxWidth: CONTENT_WIDTH },
  links: { paddingHorizontal: spacing[4], paddingBottom: insets.bottom + spacing[4] },
}));
