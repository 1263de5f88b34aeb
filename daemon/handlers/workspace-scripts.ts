import { toErrorMessage } from "../../src/base/error-message.ts";
import type { MessageFamily } from "../sessions/message-family.ts";

export const workspaceScripts: MessageFamily = {
  handlers: {
    async start_workspace_script_request({ workspaceId, scriptName }, { world }) {
      try {
        const terminalId = await world.scripts.start(world.workspaces.get(workspaceId), scriptName);
        return { workspaceId, scriptName, terminalId, error: null };
      } catch (error) {
        return { workspaceId, scriptName, terminalId: null, error: toErrorMessage(error) };
      }
    },
  },
};
