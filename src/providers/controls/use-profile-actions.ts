import { router } from "expo-router";
import { buildSettingsHostSectionRoute } from "@/navigation/settings-routes";
import { useAgentProfileEditor } from "../profiles/editor/use-agent-profile-editor";
import { useAgentProfiles } from "../profiles/use-agent-profiles";

/** What the model browser can do with profiles, and the form that it does it in. Nothing where the host has none. */
export function useProfileActions(serverId: string | null, isEnabled: boolean) {
  const editor = useAgentProfileEditor(serverId, useAgentProfiles(serverId));
  if (!isEnabled || !serverId) return { editor: editor.element };
  return {
    editor: editor.element,
    onCreateProfile: editor.openCreate,
    onEditProfile: editor.openEdit,
    onEditProfiles: () => router.push(buildSettingsHostSectionRoute(serverId, "agents")),
  };
}
