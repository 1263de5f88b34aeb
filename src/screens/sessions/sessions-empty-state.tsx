/*
 * Stands where the list of sessions would be when there is nothing to list. One line says why it
 * is empty, and the buttons below it offer a way on. A search decides both the text and the first
 * button: it can be cleared, while without one the button leads to the open-project route.
 * Importing a session is offered in each case.
 */
import { router } from "expo-router";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { useImportSession } from "@/screens/projects/import-session/use-import-session";
import { Button } from "@/ui/controls/button";
import { ChevronLeft, Import } from "@/ui/icons";

interface Props {
  isSearching: boolean;
  isAllHosts: boolean;
  onClearSearch: () => void;
}

export function SessionsEmptyState({ isSearching, isAllHosts, onClearSearch }: Props) {
  const { t } = useTranslation();
  const importSession = useImportSession();
  // The search is asked first: with one host chosen and a search running, the text speaks of
  // missing matches, not of the host.
  const text = isSearching ? t("sessions.noMatches") : isAllHosts ? t("sessions.empty") : "No sessions for this host";
  return (
    <View style={styles.state}>
      <Text style={styles.text}>{text}</Text>
      {isSearching ? (
        <Button variant="ghost" onPress={onClearSearch}>
          {t("sessions.actions.clearSearch")}
        </Button>
      ) : (
        <Button variant="ghost" leftIcon={ChevronLeft} onPress={() => router.navigate(buildOpenProjectRoute())}>
          {t("common.actions.back")}
        </Button>
      )}
      <Button variant="ghost" leftIcon={Import} onPress={importSession}>
        {t("importSession.title")}
      </Button>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  state: { flex: 1, alignItems: "center", justifyContent: "center", gap: spacing[3], padding: spacing[6] },
  text: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));
