import { toErrorMessage } from "../../src/base/error-message.ts";
import type { MessageFamily } from "../sessions/message-family.ts";

export const workspaceSetups: MessageFamily = {
  features: ["workspaceSetupRun"],
  handlers: {
    workspace_setup_status_request: ({ workspaceId }, { world }) => ({
      workspaceId,
      snapshot: world.setups.find(workspaceId) ?? null,
    }),
    "workspace.setup.run.request"({ workspaceId }, { world }) {
      try {
        world.setups.start(workspaceId);
        return { workspaceId, started: true, error: null };
      } catch (error) {
        return { workspaceId, started: false, error: toErrorMessage(error) };
      }
    },
  },
  events: {
    workspace_setup_progress:
      ({ setups }) =>
      (push) =>
        setups.changes.add((payload) => {
          for (const workspaceId of setups.listSharers(payload.workspaceId))
            push({ type: "workspace_setup_progress", payload: { ...payload, workspaceId } });
        }),
  },
};
