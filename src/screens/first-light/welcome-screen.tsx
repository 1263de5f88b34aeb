/*
 * Asks for the address of a daemon and tries to connect to it, until a host is online. The typed
 * texts live in the inputs and are read through refs when connect runs; React state holds what
 * changes the drawing: the error, the password field and the progress. connect does not navigate
 * when it succeeds. The host turns up in the statuses, and the render that follows redirects.
 */
import { Redirect } from "expo-router";
import { useRef, useState } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarSpace } from "@/chrome/window/titlebar-space";
import { isWeb } from "@/device/platform";
import { toErrorMessage } from "@/base/error-message";
import { DaemonConnectionTestError, getConnectionAuthFailureReason } from "@/host-runtime/clients/connection-probe";
import { readInitialDaemonConnectionHint } from "@/host-runtime/store/initial-connection-hint";
import { useHostRuntimeConnectionStatuses } from "@/host-runtime/use-host-runtime";
import { useHostMutations, useHosts } from "@/host-runtime/use-hosts";
import { buildOpenProjectRoute } from "@/navigation/app-routes";
import { Button } from "@/ui/controls/button";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { ScrollView } from "@/ui/scroll-view";
import { RuvakLogo } from "@/ui/ruvak-logo";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

/** For a person without a host: names one. Leaves as soon as there is one, wherever it has come from. */
export function WelcomeScreen() {
  const statuses = useHostRuntimeConnectionStatuses(useHosts().map(({ serverId }) => serverId));
  const { probeAndUpsertDirectConnection } = useHostMutations();
  const address = useRef<EditingTextInputHandle>(null);
  const password = useRef<EditingTextInputHandle>(null);
  const [needsPassword, setNeedsPassword] = useState(false);
  // One error at a time, tied to the field it is drawn under.
  const [error, setError] = useState<{ at: "address" | "password"; text: string }>();
  const [isConnecting, setIsConnecting] = useState(false);

  async function connect() {
    // A blank address ends here, before the old error is cleared or the button starts to load.
    const endpoint = address.current?.getText().trim();
    if (!endpoint) return;
    setIsConnecting(true);
    setError(undefined);
    try {
      // On the first try the password field is not drawn, so its ref is null and undefined is
      // sent. Once it is there, its text goes along as typed, without trimming.
      await probeAndUpsertDirectConnection({ endpoint, password: password.current?.getText() });
    } catch (reason) {
      // A refusal over credentials brings up the password field and puts the error there. Nothing
      // sets needsPassword back, so the field stays when the address is changed afterwards.
      if (getConnectionAuthFailureReason(reason)) {
        setNeedsPassword(true);
        setError({ at: "password", text: toErrorMessage(reason) });
      } else {
        // The auth check has to come first: a failed connection test that gets this far has no
        // auth reason, and can be told as a daemon that does not answer.
        const isUnreachable = reason instanceof DaemonConnectionTestError;
        const text = isUnreachable ? "Nothing answers there. Is the daemon running?" : toErrorMessage(reason);
        setError({ at: "address", text });
      }
      // Runs after a success as well, so the button does not go on loading if the host is not
      // online yet.
      setIsConnecting(false);
    }
  }

  // Stands below the hooks, because React needs them called in the same order on each render.
  if ([...statuses.values()].includes("online")) return <Redirect href={buildOpenProjectRoute()} />;
  return (
    <View style={styles.screen}>
      <TitlebarSpace />
      <ScrollView contentContainerStyle={styles.centered}>
        <View style={styles.content}>
          <View style={styles.logo}>
            <RuvakLogo size={40} />
          </View>
          <Text role="heading" style={styles.title}>
            Which machine do your agents run on?
          </Text>
          <Field
            label="Address"
            hint="Where its daemon listens"
            error={error?.at === "address" ? error.text : undefined}
          >
            <FormTextInput
              ref={address}
              // On a phone, localhost is the phone itself.
              initialValue={readInitialDaemonConnectionHint()?.listen ?? (isWeb ? "localhost:6767" : "")}
              placeholder="192.168.1.20:6767"
              keyboardType="url"
              autoCapitalize="none"
              autoCorrect={false}
              onSubmitEditing={() => void connect()}
            />
          </Field>
          {needsPassword && (
            <Field label="Password" error={error?.at === "password" ? error.text : undefined}>
              <FormTextInput ref={password} secureTextEntry autoFocus onSubmitEditing={() => void connect()} />
            </Field>
          )}
          <Button variant="default" loading={isConnecting} onPress={() => void connect()}>
            Connect
          </Button>
        </View>
      </ScrollView>
    </View>
  );
}

/**
 * flexGrow lets a short form sit in the middle and a tall one scroll. The padding of insets.ime
 * keeps that middle above an open on-screen keyboard.
 */
const styles = StyleSheet.create(({ colors, spacing, text }, { insets }) => ({
  screen: { flex: 1, backgroundColor: colors.surface0 },
  centered: { flexGrow: 1, alignItems: "center", justifyContent: "center", paddingBottom: insets.ime },
  content: { width: "100%", maxWidth: 420, gap: spacing[6], padding: spacing[6] },
  // The drawing itself has room around it.
  logo: { marginHorizontal: -spacing[2] },
  title: {
    color: colors.foreground,
    ...text.display,
    _web: { textWrap: "balance" },
  },
}));
