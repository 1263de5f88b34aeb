/*
 * Presents a pairing link as a QR code and as read-only text with a copy button, along with a
 * warning about sharing it. The link decides which hint is shown, and the code and the text come
 * from the same `url`, so they lead to the same place. The code is drawn by a query of its own, so
 * its loading or failure leaves the text and the button usable.
 */
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SvgXml } from "react-native-svg";
import { readUrl } from "@/base/read-url";
import { copyText } from "@/device/clipboard";
import { isLoopbackHost } from "@/host-runtime/addresses/endpoint";
import { Alert } from "@/ui/controls/alert";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { Check, Copy } from "@/ui/icons";
import { usePairingQr } from "./use-pairing-offer";

/**
 * How long the button says "copied", in milliseconds.
 */
const COPIED_MS = 2000;

/** The link is a key to the machine: it stands here and nowhere else. */
export function PairingOffer({ url }: { url: string }) {
  const { t } = useTranslation();
  const { isCopied, hasFailed, copy } = useCopy(url);
  return (
    <View style={styles.offer}>
      <Text style={styles.hint}>{t(leadsElsewhere(url) ? "pairing.device.hint" : "pairing.device.hintInApp")}</Text>
      <View style={styles.tile}>
        <PairingQr url={url} />
      </View>
      <View style={styles.link}>
        <FormTextInput
          size="sm"
          style={styles.address}
          resetKey={url}
          initialValue={url}
          readOnly
          selectTextOnFocus
          accessibilityLabel={t("pairing.link.label")}
        />
        <Button size="sm" variant="outline" leftIcon={isCopied ? Check : Copy} onPress={() => void copy()}>
          {t(`pairing.device.${isCopied ? "copied" : "copy"}`)}
        </Button>
      </View>
      {hasFailed && <Alert variant="error" title={t("pairing.device.copyFailed")} />}
      <Alert variant="warning" description={t("pairing.device.securityWarning")} />
    </View>
  );
}

/**
 * Whether another device can open the link as a web page. It can't where the address is this machine's own loopback,
 * but Ruvak on that device still takes the link.
 */
function leadsElsewhere(url: string): boolean {
  // Text that can't be read as a URL counts like a loopback address: both get the hint for the app
  // instead of the one for a web page.
  const page = readUrl(url);
  return page !== null && !isLoopbackHost(page.hostname);
}

function PairingQr({ url }: { url: string }) {
  const { t } = useTranslation();
  const { data: svg, error } = usePairingQr(url);
  // Only the tile changes when the drawing fails. The link beside it can still be copied.
  if (error) return <Text style={styles.unavailable}>{t("pairing.device.qrUnavailable")}</Text>;
  // Covers the time in which the QR library is imported and the picture is drawn.
  if (!svg) return <LoadingSpinner size="small" />;
  return (
    <View role="img" aria-label={t("pairing.device.qrAccessibility")} style={styles.code}>
      <SvgXml xml={svg} width="100%" height="100%" />
    </View>
  );
}

/** Says "copied" only once the clipboard has taken it, and for a while. */
function useCopy(text: string) {
  // One state for both outcomes, so that "copied" and "failed" can't show together. Undefined
  // means neither.
  const [outcome, setOutcome] = useState<"copied" | "failed">();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Stops a pending reset when the offer goes away, for instance when the sheet closes within the
  // two seconds.
  useEffect(() => () => clearTimeout(timer.current), []);
  return {
    isCopied: outcome === "copied",
    hasFailed: outcome === "failed",
    // Never rejects for a failed clipboard: the error becomes the "failed" state, which is why the
    // button may ignore the promise.
    copy: async () => {
      try {
        await copyText(text);
      } catch {
        return setOutcome("failed");
      }
      setOutcome("copied");
      // Each success starts the time anew. After copies at 0 and 1500 ms the label stays until
      // 3500; with the first timer left running it would vanish at 2000, half a second after the
      // second copy.
      clearTimeout(timer.current);
      timer.current = setTimeout(() => setOutcome(undefined), COPIED_MS);
    },
  };
}

/**
 * The text shown in place of the code has a fixed grey because the tile behind it is white in each
 * theme; a theme colour could become unreadable there. The tile is square and grows with the sheet
 * up to 304.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, fontFamily, spacing, text }) => ({
  offer: { gap: spacing[4] },
  hint: { color: colors.foregroundMuted, ...text.body, textAlign: "center" },
  // Cameras want dark on white, whatever the theme.
  tile: {
    alignSelf: "center",
    alignItems: "center",
    justifyContent: "center",
    width: "100%",
    maxWidth: 304,
    aspectRatio: 1,
    padding: spacing[2],
    overflow: "hidden",
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
    backgroundColor: "#ffffff",
  },
  code: { width: "100%", height: "100%" },
  unavailable: { padding: spacing[4], color: "#52525b", ...text.body, textAlign: "center" },
  link: { flexDirection: "row", alignItems: "center", gap: spacing[2] },
  address: { flex: 1, minWidth: 0, fontFamily: fontFamily.mono },
}));
