import type { MessageFamily } from "../sessions/message-family.ts";

export const agentSkills: MessageFamily = {
  features: ["skillManagement"],
  handlers: {
    "agent.skills.get_status.request": (_message, { world: { skills } }) => skills.getStatus(),
    "agent.skills.reconcile.request": (_message, { world: { skills } }) => skills.reconcile(),
    "agent.skills.uninstall.request": (_message, { world: { skills } }) => skills.uninstall(),
    "agent.skills.save_selection.request": ({ selection, confirmedRemovals = [] }, { world: { skills } }) =>
      skills.saveSelection(selection, confirmedRemovals),
    "agent.skills.import_legacy_selection.request": ({ selection }, { world: { skills } }) =>
      skills.importSelection(selection),
  },
};
