import { useLocalSearchParams } from "expo-router";
import { useHosts } from "@/host-runtime/use-hosts";
import { AgentProfilesSection } from "@/providers/profiles/agent-profiles-section";
import { ComingScreen } from "../first-light/coming-screen";
import { HostScreen } from "./host-screen";
import { SettingsPage } from "./settings-page";

/** One section of a host's settings. Those that are still to come show as a whole for now. */
export function HostSectionScreen() {
  const { serverId = "", hostSection } = useLocalSearchParams<{ serverId?: string; hostSection?: string }>();
  const host = useHosts().find((each) => each.serverId === serverId);
  if (hostSection === "connections" || hostSection === "pair-device" || hostSection === "host") return <HostScreen />;
  if (hostSection !== "agents" || !host) return <ComingScreen />;
  return (
    <SettingsPage kind="host" title={host.label}>
      <AgentProfilesSection serverId={serverId} />
    </SettingsPage>
  );
}
