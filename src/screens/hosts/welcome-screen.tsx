/*
 * Offers the ways to add a first host and opens the dialog, or the scan route, that belongs to the
 * chosen one. Two paths lead away: a dialog reports a saved host, or one of the known hosts is
 * found online while this screen has the focus. Both end in the same leave function, which acts
 * once and replaces this screen with the open-project route. The state of the chosen form decides
 * which of the three dialogs is visible, so no two are open together.
 */
import { router, useIsFocused } from "expo-router";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatVersionWithPrefix } from "@/base/version-text";
import { TitlebarSpace } from "@/chrome/window/titlebar-space";
import { resolveAppVersion } from "@/device/app-version";
import { isNative } from "@/device/platform";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { useDoesPageWantPassword, useHosts } from "@/host-runtime/use-hosts";
import { buildOpenProjectRoute, buildPairScanRoute } from "@/navigation/app-routes";
import { WEB_SITE_URL } from "@/navigation/product-pages";
import { buildSettingsRoute } from "@/navigation/settings-routes";
import { Button } from "@/ui/controls/button";
import { ExternalLink } from "@/ui/controls/external-link";
import { Settings } from "@/ui/icons";
import { RuvakLogo } from "@/ui/ruvak-logo";
import { ScrollView } from "@/ui/scroll-view";
import { accentForeground, foreground, ThemedIcon, type ThemedIconProps } from "@/ui/themed-icon";
import { AddHostModal } from "./add-host-modal";
import { AddRemoteSshHostModal } from "./add-remote-ssh-host-modal";
import { connectionMethods, listFirstConnectionMethods, type ConnectionMethod } from "./host-connection-method";
import { PairLinkModal } from "./pair-link-modal";
import { useAnyHostOnline } from "./use-any-host-online";

/** For a person without a host: offers the ways to add one. Leaves as soon as one is there, wherever it has come from. */
export function WelcomeScreen({ onHostAdded }: { onHostAdded?: (host: HostProfile) => void }) {
  const { t } = useTranslation();
  // Worked out once, on the first drawing, as it can't change while the app runs.
  const [version] = useState(() => formatVersionWithPrefix(resolveAppVersion()));
  const wantsPassword = useDoesPageWantPassword();
  // Undefined means that nothing was chosen yet, null that a form was closed. The difference
  // matters when the page wants a password: undefined then shows the direct form, while null keeps
  // it shut after the person has closed it.
  const [chosen, setForm] = useState<ConnectionMethod | null>();
  // All that is missing is the password, so it is asked for at once.
  const form = chosen === undefined && wantsPassword ? "direct" : chosen;
  const leave = useLeaveOnceHostIsThere();
  // Shared by the three dialogs, so each of them closes and reports in the same way.
  const formProps = {
    onClose: () => setForm(null),
    onSaved: ({ profile }: { profile: HostProfile }) => {
      // The caller is told before the route is replaced, while this screen is still in place.
      onHostAdded?.(profile);
      leave();
    },
  };
  // Scanning is a route of its own and not a dialog here. It is pushed, so this screen stays
  // mounted beneath it, and the argument tells the scan where it was started.
  const start = (method: ConnectionMethod) =>
    method === "scanQr" ? router.push(buildPairScanRoute("onboarding")) : setForm(method);
  // The order of the listed methods counts: the first gets the accent colours. A method's name is
  // also part of its translation key, so renaming one means renaming its texts.
  return (
    <View style={styles.screen}>
      <TitlebarSpace />
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.page}>
        <View style={styles.content}>
          <RuvakLogo size={96} />
          <View style={styles.heading}>
            <Text role="heading" style={styles.title}>
              {t("onboarding.title")}
            </Text>
            <Text style={styles.subtitle}>{t("onboarding.subtitle")}</Text>
          </View>
          {isNative && <ExternalLink href={WEB_SITE_URL} label={WEB_SITE_URL.replace("https://", "")} />}
          <View style={styles.actions}>
            {listFirstConnectionMethods().map((method, index) => (
              <WelcomeActionButton
                key={connectionMethods[method].key}
                label={t(`pairing.connectionMethods.${method}.title`)}
                icon={connectionMethods[method].icon}
                primary={index === 0}
                onPress={() => start(method)}
              />
            ))}
            <Text style={styles.note}>{t("pairing.connectionMethods.pluginsNote")}</Text>
          </View>
          <Button variant="ghost" size="sm" leftIcon={Settings} onPress={() => router.push(buildSettingsRoute())}>
            {t("onboarding.actions.settings")}
          </Button>
        </View>
        <Text style={styles.version}>{version}</Text>
      </ScrollView>
      <AddHostModal visible={form === "direct"} {...formProps} />
      <AddRemoteSshHostModal visible={form === "remoteSsh"} {...formProps} />
      <PairLinkModal visible={form === "pasteLink"} {...formProps} />
    </View>
  );
}

/**
 * Gives what leaves the screen, once: "host added" and "host online" come within the same moment. What lies on top, the
 * settings or a scan, stays until the person has come back from it.
 */
function useLeaveOnceHostIsThere(): () => void {
  // A host that is saved but offline gives null here, so by itself it doesn't lead away. The array
  // is new on each drawing, but the result is a plain id that compares by value.
  const onlineServerId = useAnyHostOnline(useHosts().map(({ serverId }) => serverId));
  // False while another route lies on top. If a host comes online during a scan, the effect below
  // does nothing then, and runs again when the focus returns.
  const isFocused = useIsFocused();
  // A ref and not state: the second call may come before the next drawing and must already see
  // what the first has set.
  const hasLeft = useRef(false);
  const leave = () => {
    if (hasLeft.current) return;
    // Set before navigating, so that a call made in the meantime is turned away too.
    hasLeft.current = true;
    // Replaces the route, so going back doesn't lead to the welcome again.
    router.replace(buildOpenProjectRoute());
  };
  // Lets the effect call the latest leave without listing it as a dependency; otherwise the effect
  // would run after every drawing.
  const leaveNow = useEffectEvent(leave);
  useEffect(() => {
    if (onlineServerId !== null && isFocused) leaveNow();
  }, [onlineServerId, isFocused]);
  // The plain function is handed out, because an effect event may be called only from effects, and
  // the dialogs call this one from a handler.
  return leave;
}

interface WelcomeAction {
  label: string;
  icon: ThemedIconProps["icon"];
  primary: boolean;
  onPress: () => void;
}

/**
 * Later styles win: primary replaces the background and border colours of the plain action, and
 * pressed only adds some transparency to either.
 */
function WelcomeActionButton({ label, icon, primary, onPress }: WelcomeAction) {
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.action, primary && styles.primary, pressed && styles.pressed]}
    >
      <ThemedIcon icon={icon} size={18} color={primary ? accentForeground : foreground} />
      <Text style={[styles.actionLabel, primary && styles.primaryLabel]}>{label}</Text>
    </Pressable>
  );
}

/**
 * The page grows to at least the height of the view, which centres short content, and scrolls when
 * the content is taller. The bottom inset is added to the padding, so the version text stays clear
 * of the system's bar.
 */
const styles = StyleSheet.create(({ borderRadius, borderWidth, colors, fontWeight, spacing, text }, { insets }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  page: {
    flexGrow: 1,
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[8],
    padding: spacing[6],
    paddingBottom: insets.bottom + spacing[6],
  },
  content: { width: "100%", alignItems: "center", gap: spacing[6] },
  heading: { gap: spacing[2] },
  title: { color: colors.foreground, ...text.display, fontWeight: fontWeight.medium, textAlign: "center" },
  subtitle: { color: colors.foregroundMuted, ...text.body, textAlign: "center" },
  actions: { width: "100%", maxWidth: 420, gap: spacing[3] },
  action: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: spacing[2],
    minHeight: 48,
    paddingHorizontal: spacing[4],
    borderWidth: borderWidth[1],
    borderColor: colors.border,
    borderRadius: borderRadius.lg,
    backgroundColor: colors.surface1,
  },
  primary: { backgroundColor: colors.accent, borderColor: colors.accent },
  pressed: { opacity: 0.85 },
  actionLabel: { color: colors.foreground, ...text.body, fontWeight: fontWeight.medium },
  primaryLabel: { color: colors.accentForeground },
  note: { color: colors.foregroundMuted, ...text.caption, textAlign: "center" },
  version: { color: colors.foregroundMuted, ...text.caption, textAlign: "center" },
}));
