import { router, useLocalSearchParams } from "expo-router";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ScreenHeader } from "@/chrome/header/screen-header";
import { ScreenTitle } from "@/chrome/header/screen-title";
import { useHosts } from "@/host-runtime/use-hosts";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { AgentProfilesSection } from "@/providers/profiles/agent-profiles-section";
import { IconButton } from "@/ui/controls/icon-button";
import { ArrowLeft } from "@/ui/icons";
import { ScrollView } from "@/ui/scroll-view";
import { ComingScreen } from "../first-light/coming-screen";

const goBack = () => (router.canGoBack() ? router.back() : router.replace(buildOpenProjectRoute()));

/** One section of a host's settings. Of the sections only that of the agents is there yet. */
export function HostSectionScreen() {
  const { t } = useTranslation();
  const { serverId = "", hostSection } = useLocalSearchParams<{ serverId?: string; hostSection?: string }>();
  const host = useHosts().find((each) => each.serverId === serverId);
  if (hostSection !== "agents" || !host) return <ComingScreen />;
  return (
    <View style={styles.screen}>
      <ScreenHeader
        left={
          <>
            <IconButton icon={ArrowLeft} label={t("common.actions.back")} testID="settings-back" onPress={goBack} />
            <ScreenTitle>{host.label}</ScreenTitle>
          </>
        }
      />
      <ScrollView contentContainerStyle={styles.content}>
        <AgentProfilesSection serverId={serverId} />
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing }, { insets }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  content: {
    width: "100%",
    maxWidth: 720,
    alignSelf: "center",
    padding: spacing[4],
    paddingBottom: insets.bottom + spacing[6],
  },
}));
