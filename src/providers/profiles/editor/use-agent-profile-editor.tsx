import { useState, type ReactElement } from "react";
import { useTranslation } from "react-i18next";
import { useStableEvent } from "@/ui/use-stable-event";
import { addProfile, generateAgentProfileId, replaceProfile, type AgentProfileFields } from "../profile-list";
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
  const { t } = useTranslation();
  const [request, setRequest] = useState<AgentProfileFormInput | null>(null);
  /** Of the profile that the open form makes, however often it is sent. */
  const [newId, setNewId] = useState("");
  const save = (fields: AgentProfileFields) =>
    changeProfiles((current) => {
      if (request?.mode !== "edit") return addProfile(fields, newId)(current);
      const next = replaceProfile(request.profile.id, fields)(current);
      // Closed as if it were saved, the form would take along all that was typed.
      if (next === current) throw new Error(t("settings.host.agentProfiles.gone"));
      return next;
    });
  const openCreate = useStableEvent((seed?: AgentProfileSeed) => {
    setNewId(generateAgentProfileId());
    setRequest({ mode: "create", seed });
  });
  const openEdit = useStableEvent((profileId: string) => {
    const profile = profiles?.find(({ id }) => id === profileId);
    if (profile) setRequest({ mode: "edit", profile });
  });
  const element = (
    <AgentProfileEditModal serverId={serverId ?? ""} request={request} onClose={() => setRequest(null)} onSave={save} />
  );
  return { openCreate, openEdit, element };
}
