import { useEffect } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import {
  deleteLegacySkillSelection,
  getDesktopDaemonStatus,
  readLegacySkillSelection,
} from "@/host-runtime/desktop-daemon/desktop-daemon-commands";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { AgentSkillSelectionSchema } from "@/protocol/agent-skills";
import { useSessionStore } from "@/session/use-session-store";

/** Hands the skills that the desktop shell used to keep to the daemon. Answers false when there are none. */
export async function migrateLegacyAgentSkillsSelection(
  client: Pick<DaemonClient, "importLegacyAgentSkillsSelection">,
  read = readLegacySkillSelection,
  remove = deleteLegacySkillSelection,
): Promise<boolean> {
  const selection = AgentSkillSelectionSchema.nullish().parse(await read());
  if (!selection) return false;
  await client.importLegacyAgentSkillsSelection(selection);
  await remove(); // only now: until then it is the one copy
  return true;
}

async function migrate(): Promise<void> {
  try {
    const { status, desktopManaged, serverId } = await getDesktopDaemonStatus();
    if (status !== "running" || !desktopManaged) return;
    const client = getHostRuntimeStore().getSnapshot(serverId)?.client;
    if (client) await migrateLegacyAgentSkillsSelection(client);
  } catch (error) {
    console.error("[Agent skills] Legacy selection migration failed; will retry", error);
  }
}

/** Tries again whenever another daemon of the desktop shell's turns up. */
export function LegacyAgentSkillsMigration() {
  const managedServerIds = useSessionStore(({ sessions }) =>
    [...sessions.values()]
      .flatMap(({ serverId, serverInfo }) => (serverInfo?.desktopManaged ? [serverId] : []))
      .toSorted()
      .join(","),
  );
  useEffect(() => {
    if (isDesktopShellRuntime() && managedServerIds) void migrate();
  }, [managedServerIds]);
  return null;
}
