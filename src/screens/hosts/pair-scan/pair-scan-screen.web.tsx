/*
 * Shows a notice where the phone has its camera; the notice's button goes back, or to the root
 * route when there is no history. The bundler picks this module or the native one by its suffix,
 * so both have to export PairScanScreen under the same name.
 */
import { router } from "expo-router";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { BackHeader } from "@/chrome/header/back-header";
import { leaveScan } from "./leave-scan";
import { ScanNotice } from "./scan-notice";

/** A page has no scanner, and says what to use instead. */
export function PairScanScreen() {
  const { t } = useTranslation();
  return (
    <View style={styles.screen}>
      <BackHeader title={t("pairing.scan.title")} onBack={() => router.back()} />
      <ScanNotice
        title={t("pairing.scan.webUnavailableTitle")}
        body={t("pairing.scan.webUnavailableBody")}
        actionLabel={t("pairing.scan.backToSettings")}
        onAction={leaveScan}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors }) => ({ screen: { flex: 1, backgroundColor: colors.surface0 } }));
