/*
 * Shows the agents of one daemon beside the timeline of one of them, with a field to write to it.
 * The hooks of local-host own the connection and the data; the screen itself holds just the choice
 * of agent. That choice decides both which timeline is loaded and where a message goes. Sending
 * adds nothing to the list here: new items appear when the timeline hook delivers them.
 */
import { useState } from "react";
import { Pressable, ScrollView, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AgentStatusDot } from "@/ui/controls/agent-status-dot";
import { Button } from "@/ui/controls/button";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { describeItem } from "./describe-item";
import { useAgents, useLocalHost, useTimeline } from "./local-host";

export function FirstLightScreen() {
  const { client, line } = useLocalHost();
  const agents = useAgents(client);
  const [chosen, setChosen] = useState<string>();
  // Until someone presses an agent, the first in the list is shown, and with no agents the id is
  // undefined. With agents a and b, a is shown at first; after a press on b it stays b, even if
  // the order changes.
  const agentId = chosen ?? agents[0]?.id;
  const items = useTimeline(client, agentId);
  return (
    <View style={styles.screen}>
      <View style={styles.agents}>
        <Text role="heading" style={styles.title}>
          Ruvak
        </Text>
        <Text style={styles.muted}>{line.status}</Text>
        {agents.map((agent) => (
          <Pressable key={agent.id} role="button" style={styles.agent} onPress={() => setChosen(agent.id)}>
            <AgentStatusDot status={agent.status} />
            <Text style={[styles.text, agent.id === agentId && styles.chosen]}>{agent.title ?? agent.id}</Text>
          </Pressable>
        ))}
      </View>
      <View style={styles.conversation}>
        <ScrollView contentContainerStyle={styles.items}>
          {items.map((item, index) => {
            // Items are flattened to text here, so this list needs no component for each kind of
            // item.
            const { from, text } = describeItem(item);
            return (
              <Text key={index} style={styles.text}>
                <Text style={styles.muted}>{from} </Text>
                {text}
              </Text>
            );
          })}
        </ScrollView>
        {agentId && <Sender key={agentId} send={(text) => client.sendAgentMessage(agentId, text)} />}
      </View>
    </View>
  );
}

/**
 * Rendered with the agent's id as its key, so switching agents starts an empty field and
 * half-written text cannot go to the wrong one.
 */
function Sender({ send }: { send: (text: string) => Promise<void> }) {
  const [text, setText] = useState("");
  // Counts the messages that went through. The input is given no value, just this count as its
  // reset key, so going from 0 to 1 is what empties it.
  const [sent, setSent] = useState(0);
  const [error, setError] = useState<string>();
  async function submit() {
    try {
      // The state is reset after the send has succeeded. If it fails, the text and the count stay
      // as they are, so the message can be sent again.
      await send(text);
      setSent((count) => count + 1);
      setText("");
      setError(undefined);
    } catch (reason) {
      // The reason stays below the field until a later send succeeds.
      setError(String(reason));
    }
  }
  // Both the keyboard and the button drop the promise of submit, which is fine because it catches
  // a failed send itself.
  return (
    <View style={styles.sender}>
      <View style={styles.field}>
        <FormTextInput
          accessibilityLabel="Message"
          resetKey={String(sent)}
          onChangeText={setText}
          onSubmitEditing={() => void submit()}
        />
        {error && <Text style={styles.muted}>{error}</Text>}
      </View>
      <Button variant="default" disabled={!text} onPress={() => void submit()}>
        Send
      </Button>
    </View>
  );
}

/**
 * The list stands above the conversation on narrow screens and beside it, 300 wide, from md up. A
 * minimum height of 0 lets the conversation shrink below its content, so that the items scroll
 * inside it.
 */
const styles = StyleSheet.create(({ colors, fontSize, fontWeight, spacing }) => ({
  screen: { flex: 1, flexDirection: { xs: "column", md: "row" }, backgroundColor: colors.surface0 },
  agents: { width: { md: 300 }, gap: spacing[2], padding: spacing[4] },
  agent: { flexDirection: "row", alignItems: "center", gap: spacing[2], paddingVertical: spacing[1] },
  conversation: { flex: 1, minHeight: 0 },
  items: { gap: spacing[3], padding: spacing[4], maxWidth: 800 },
  sender: { flexDirection: "row", gap: spacing[2], padding: spacing[4], maxWidth: 800 },
  field: { flex: 1, gap: spacing[1] },
  title: { color: colors.foreground, fontSize: fontSize.xl, fontWeight: fontWeight.semibold },
  text: { flexShrink: 1, color: colors.foreground, fontSize: fontSize.base, lineHeight: 20 },
  muted: { color: colors.foregroundMuted, fontSize: fontSize.sm },
  chosen: { fontWeight: fontWeight.semibold },
}));
