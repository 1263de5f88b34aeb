import { useState, type ReactElement } from "react";
import { useStableEvent } from "@/ui/use-stable-event";
import { addProfile, replaceProfile, type AgentProfileFields } from "../profile-list";
import type { AgentProfilesAccess } from "../use-agent-profiles";
import { AgentProfileEditModal } from "./agent-profile-edit-modal";
import type { AgentProfileFormInput, AgentProfileSeed } from "./profile-form-model";

export interface AgentProfileEditor {
  openCreate: (seed?: AgentProfileSeed) => void;
  /** Does nothing for a profile that is gone. */
  openEdit: (profileId: string) => void;
  /** The form. It has to be drawn for as long as it may be open. */
  element: ReactElement;
}

/** Makes and changes the profiles of a host, from wherever they are shown. */
export function useAgentProfileEditor(
  serverId: string | null,
  { profiles, changeProfiles }: AgentProfilesAccess,
): AgentProfileEditor {
  const [request, setRequest] = useState<AgentProfileFormInput | null>(null);
  const save = (fields: AgentProfileFields) =>
    changeProfiles(request?.mode === "edit" ? replaceProfile(request.profile.id, fields) : addProfile(fields));
  const openCreate = useStableEvent((seed?: AgentProfileSeed) => setRequest({ mode: "create", seed }));
  const openEdit = useStableEvent((profileId: string) => {
    const profile = profiles?.find(({ id }) => id === profileId);
    if (profile) setRequest({ mode: "edit", profile });
  });
  const element = (
    <AgentProfileEditModal serverId={serverId ?? ""} request={request} onClose={() => setRequest(null)} onSave={save} />
  );
  return { openCreate, openEdit, element };
}
