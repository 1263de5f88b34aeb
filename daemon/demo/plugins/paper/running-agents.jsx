import { ravAvivaClient, useHosts } from "@ravaviva/plugin/client";
import { Icon, ScrollView } from "@ravaviva/plugin/client/react-native";
import { useEffect, useState } from "react";
import { Pressable, StyleSheet, Text, View } from "react-native";

/** The agents that are at work now, on all hosts. */
export function RunningAgents({ theme, navigation }) {
  const hosts = useHosts();
  return (
    <ScrollView contentContainerStyle={styles.page}>
      {hosts.map((host) => (
        <View key={host.serverId} style={styles.host}>
          <Text style={[styles.heading, { color: theme.colors.foregroundMuted }]}>{host.label}</Text>
          {host.status === "online" ? (
            <AgentsOfHost serverId={host.serverId} theme={theme} navigation={navigation} />
          ) : (
            <Text style={[styles.text, { color: theme.colors.foregroundMuted }]}>Not connected</Text>
          )}
        </View>
      ))}
    </ScrollView>
  );
}

function AgentsOfHost({ serverId, theme, navigation }) {
  const { colors } = theme;
  const { agents, error } = useRunningAgents(serverId);
  if (error) return <Text style={[styles.text, { color: colors.statusDanger }]}>{error}</Text>;
  if (!agents) return null;
  if (agents.length === 0) return <Text style={[styles.text, { color: colors.foregroundMuted }]}>All is quiet</Text>;
  return agents.map(({ id, title, cwd }) => (
    <Pressable
      key={id}
      role="button"
      style={({ pressed }) => [
        styles.agent,
        { borderColor: colors.border, backgroundColor: pressed ? colors.surface2 : colors.surface1 },
      ]}
      onPress={() => navigation.openAgent({ agentId: id, serverId })}
    >
      <Icon name="pen-line" size={16} color={colors.accent} />
      <View style={styles.words}>
        <Text numberOfLines={1} style={[styles.title, { color: colors.foreground }]}>
          {title ?? "An agent"}
        </Text>
        <Text numberOfLines={1} style={[styles.text, { color: colors.foregroundMuted }]}>
          {cwd}
        </Text>
      </View>
      <Icon name="chevron-right" size={16} color={colors.foregroundMuted} />
    </Pressable>
  ));
}

/** Follows them for as long as they are shown. */
function useRunningAgents(serverId) {
  const [agents, setAgents] = useState(null);
  const [error, setError] = useState(null);
  useEffect(() => {
    let isOver = false;
    let subscription;
    const ruvak = ravAvivaClient(serverId);
    const stop = ruvak.agents.subscribe((change) =>
      setAgents((known) => {
        const others = (known ?? []).filter(({ id }) => id !== (change.agent?.id ?? change.agentId));
        return change.kind === "upsert" ? [...others, change.agent] : others;
      }),
    );
    ruvak.agents.list({ subscribe: {} }).then(
      (page) => {
        subscription = page.subscription;
        if (isOver) subscription.release();
        else setAgents((changed) => joinAgents(page.entries, changed ?? []));
      },
      (failure) => !isOver && setError(failure.message),
    );
    return () => {
      isOver = true;
      stop();
      subscription?.release();
    };
  }, [serverId]);
  const running = agents?.filter(({ status, archivedAt }) => status === "running" && !archivedAt);
  return { agents: running?.sort((one, other) => one.createdAt.localeCompare(other.createdAt)), error };
}

/** What has changed since the list was asked for is newer than the list. */
function joinAgents(entries, changed) {
  const ids = new Set(changed.map(({ id }) => id));
  return [...entries.map(({ agent }) => agent).filter(({ id }) => !ids.has(id)), ...changed];
}

const styles = StyleSheet.create({
  page: { width: "100%", maxWidth: 720, alignSelf: "center", padding: 16, gap: 24 },
  host: { gap: 8 },
  heading: { fontSize: 13, fontWeight: "600" },
  agent: { flexDirection: "row", alignItems: "center", gap: 12, borderWidth: 1, borderRadius: 10, padding: 12 },
  words: { flex: 1, gap: 2 },
  title: { fontSize: 15, fontWeight: "500" },
  text: { fontSize: 13 },
});
