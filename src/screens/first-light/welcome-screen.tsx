import { router } from "expo-router";
import { useRef, useState } from "react";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import { useHostMutations } from "@/host-runtime/use-hosts";
import { buildHostRootRoute } from "@/navigation/host-routes";
import { Button } from "@/ui/controls/button";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";

/** For a person without a host: names one. */
export function WelcomeScreen() {
  const { probeAndUpsertDirectConnection } = useHostMutations();
  const field = useRef<EditingTextInputHandle>(null);
  const [error, setError] = useState<string>();
  const [isConnecting, setIsConnecting] = useState(false);

  async function connect() {
    const endpoint = field.current?.getText().trim();
    if (!endpoint) return;
    setIsConnecting(true);
    setError(undefined);
    try {
      const { serverId } = await probeAndUpsertDirectConnection({ endpoint });
      router.replace(buildHostRootRoute(serverId));
    } catch (reason) {
      setError(toErrorMessage(reason));
      setIsConnecting(false);
    }
  }

  return (
    <View style={styles.screen}>
      <View style={styles.content}>
        <Text role="heading" style={styles.title}>
          Which machine do your agents run on?
        </Text>
        <Field label="Address" hint="Where its daemon listens, such as localhost:6767" error={error}>
          <FormTextInput
            ref={field}
            initialValue="localhost:6767"
            autoCapitalize="none"
            autoCorrect={false}
            onSubmitEditing={() => void connect()}
          />
        </Field>
        <Button variant="default" loading={isConnecting} onPress={() => void connect()}>
          Connect
        </Button>
      </View>
    </View>
  );
}

const styles = StyleSheet.create(({ colors, fontSize, fontWeight, spacing }) => ({
  screen: { flex: 1, alignItems: "center", justifyContent: "center", backgroundColor: colors.surface0 },
  content: { width: "100%", maxWidth: 420, gap: spacing[6], padding: spacing[6] },
  title: { color: colors.foreground, fontSize: fontSize["2xl"], fontWeight: fontWeight.semibold },
}));
