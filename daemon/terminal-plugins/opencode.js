// Ruvak has put this file here. It tells Ruvak's terminals, and no others, whether OpenCode works or waits for you. It
// goes when "Enable terminal agent hooks" is switched off in the host's settings.
import { writeFileSync } from "node:fs";

function tell(state) {
  try {
    if (process.env.RUVAK_TERMINAL) writeFileSync("/dev/tty", `\x1b]7501;state=${state}:app=opencode\x1b\\`);
  } catch {
    // It runs without a terminal.
  }
}

export const RuvakTerminal = async () => {
  /** The sessions of subagents, which are done before the work is. */
  const children = new Set();
  return {
    async event({ event: { type, properties } }) {
      if (type === "session.created" && properties.info?.parentID) children.add(properties.info.id);
      else if (type === "permission.asked") tell("blocked:kind=permission");
      else if (type === "question.asked") tell("blocked:kind=question");
      else if (/^(permission|question)\.(replied|rejected)$/.test(type)) tell("working");
      else if (type === "session.status" && !children.has(properties.sessionID))
        tell(properties.status?.type === "idle" ? "done" : "working");
    },
    async dispose() {
      tell("clear");
    },
  };
};
