/*
 * Shows the back camera's picture, once the permission is there, and hands each scanned code to a
 * LinkScanner. The scanner decides what to import and publishes its state, from which the frame
 * and the password dialog are drawn. A host that connects at once leads straight to its route; one
 * that wants a password opens PairLinkModal with the link filled in. Closing that dialog, after
 * saving too, resumes the scanner.
 */
import { CameraView, useCameraPermissions } from "expo-camera";
import { router, useLocalSearchParams, useNavigation } from "expo-router";
import { useEffect, useEffectEvent, useState, useSyncExternalStore } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { BackHeader } from "@/chrome/header/back-header";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { buildHostRootRoute } from "@/navigation/host-routes";
import { buildSettingsHostRoute } from "@/navigation/settings-routes";
import { PairLinkModal } from "../pair-link-modal";
import { leaveScan } from "./leave-scan";
import { LinkScanner } from "./link-scanner";
import { ScanFrame } from "./scan-frame";
import { ScanNotice } from "./scan-notice";

/** Pairs with the host whose code the phone's camera sees. */
export function PairScanScreen() {
  const { t } = useTranslation();
  const [permission, requestPermission] = useCameraPermissions();
  // Decides both the target named to the import and the route that follows: the host's root when
  // coming from onboarding, its settings otherwise.
  const isOnboarding = useLocalSearchParams()["source"] === "onboarding";
  const navigation = useNavigation();

  /** The person may have gone elsewhere while it was pairing. The host is saved all the same. */
  function goToHost(serverId: string) {
    if (!navigation.isFocused()) return;
    // Replaces the scan, so that going back doesn't open the camera again.
    router.replace(isOnboarding ? buildHostRootRoute(serverId) : buildSettingsHostRoute(serverId));
  }
  // Kept in state because the scanner remembers which code is done with. A new one on each drawing
  // would import again the code that is still in view.
  const [scanner] = useState(
    () =>
      new LinkScanner({
        importLink: (link) =>
          getHostRuntimeStore().importConnectionLink(link, isOnboarding ? "hostRoot" : "hostSettings"),
        onConnected: goToHost,
      }),
  );
  // The scanner swaps in a new object on each change and returns the same one in between, as
  // useSyncExternalStore needs.
  const { isPairing, error, pendingLink } = useSyncExternalStore(scanner.subscribe, scanner.getScan);

  // Null, while the permission is still being looked up, counts as not granted.
  const isGranted = permission?.granted === true;
  const ask = () => void requestPermission().catch(() => {}); // The button asks again.
  const askAtFirst = useEffectEvent(ask);
  // Asks on mount and again if a granted permission is lost, but not on every drawing.
  useEffect(() => {
    if (!isGranted) askAtFirst();
  }, [isGranted]);

  return (
    <View style={styles.screen}>
      <BackHeader title={t("pairing.scan.title")} onBack={leaveScan} />
      <View style={styles.body}>
        {isGranted ? (
          <View style={styles.camera}>
            <CameraView
              facing="back"
              barcodeScannerSettings={{ barcodeTypes: ["qr"] }}
              onBarcodeScanned={({ data }) => void scanner.report(data)}
              style={styles.picture}
            />
            <ScanFrame status={isPairing ? t("pairing.scan.pairing") : null} error={error} />
          </View>
        ) : (
          <ScanNotice
            title={t("pairing.scan.cameraPermissionTitle")}
            body={t("pairing.scan.cameraPermissionBody")}
            actionLabel={t("pairing.scan.grantPermission")}
            onAction={ask}
          />
        )}
      </View>
      <PairLinkModal
        visible={pendingLink !== null}
        initialUrl={pendingLink ?? ""}
        initialPasswordRequired
        onClose={scanner.resume}
        onSaved={({ serverId }) => goToHost(serverId)}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing }, { insets }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  body: { flex: 1, paddingHorizontal: spacing[6], paddingBottom: insets.bottom + spacing[6] },
  camera: { flex: 1, overflow: "hidden", borderRadius: borderRadius.xl },
  picture: { flex: 1 },
}));
