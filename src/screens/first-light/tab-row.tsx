import { Pressable, ScrollView, Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { AgentSnapshot } from "@/session/agent-snapshot";
import { AgentStatusDot } from "@/ui/controls/agent-status-dot";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { showAgent } from "./shown-agents";

interface Props {
  workspaceKey: string;
  agents: AgentSnapshot[];
  selectedId: string | undefined;
}

export function AgentTabs({ workspaceKey, agents, selectedId }: Props) {
  if (agents.length < 2) return null;
  return (
    <ScrollView horizontal role="tablist" style={styles.bar} contentContainerStyle={styles.tabs}>
      {agents.map((agent) => {
        const isSelected = agent.id === selectedId;
        const press = () => showAgent(workspaceKey, agent.id);
        return (
          <Pressable
            key={agent.id}
            role="tab"
            aria-selected={isSelected}
            style={[styles.tab, isSelected && styles.selected]}
            onPress={press}
            onKeyDown={pressWithSpace(press)}
          >
            <AgentStatusDot {...agent} pendingPermissionCount={agent.pendingPermissions.length} />
            <Text style={[styles.title, isSelected && styles.selectedTitle]} numberOfLines={1}>
              {agent.title ?? agent.provider}
            </Text>
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  bar: { flexGrow: 0, borderBottomWidth: 1, borderColor: colors.border },
  tabs: { paddingHorizontal: spacing[2] },
  tab: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    maxWidth: 220,
    minHeight: 36,
    paddingHorizontal: spacing[3],
    borderBottomWidth: 2,
    borderColor: "transparent",
  },
  selected: { borderColor: colors.accent },
  title: { flexShrink: 1, color: colors.foregroundMuted, ...text.caption },
  selectedTitle: { color: colors.foreground },
}));
