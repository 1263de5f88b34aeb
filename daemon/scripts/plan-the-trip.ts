/*
 * Plays a turn with two stops: a plan to approve, and then a form of three questions whose answers
 * it repeats. A rejected plan ends the turn before the form is shown, and no file is written
 * either way.
 */
import type { AgentPermissionResponse } from "../../src/protocol/agent-permissions.ts";
import type { Script } from "../world/agents/turn.ts";

const plan = `# A list of who owes whom

1. Read the receipts of the whole trip
2. Add up what each person has paid
3. Write \`trip.md\`, with as few payments as possible

Nothing that is there already changes.`;

const people = [{ label: "Ana" }, { label: "Ben" }, { label: "Mara" }];

/**
 * Two questions have the same wording, so the header is what tells their answers apart. The last
 * has no options and may stay empty.
 */
const questions = [
  { header: "Boat", question: "Who paid for it?", options: people, allowOther: true },
  { header: "Museum", question: "Who paid for it?", options: people, allowOther: true },
  { header: "Note", question: "What else should the list say?", options: [], allowEmpty: true },
];

/**
 * A refused form and an allowed one without answers both give an empty object, so the caller needs
 * no case for either.
 */
const readAnswers = (response: AgentPermissionResponse): Record<string, unknown> =>
  response.behavior === "allow" ? Object(response.updatedInput?.["answers"]) : {};

/** Asks for a plan's approval and has a form filled in, and says what it was told. */
export const planTheTrip: Script = async (turn) => {
  await turn.think("Before I write anything, this needs a plan that everyone agrees with.");
  const approval = await turn.ask({ kind: "plan", name: "ExitPlanMode", input: { plan } });
  if (approval.behavior === "deny") {
    await turn.say("Then not like this. Tell me what should be different.");
    return;
  }
  const form = await turn.ask({ kind: "question", name: "AskUserQuestion", input: { questions } });
  // An empty text is falsy, so a blank note reads "- Note: nothing".
  const answers = Object.entries(readAnswers(form)).map(
    ([header, answer]) => `- ${header}: ${String(answer) || "nothing"}`,
  );
  await turn.say(
    answers.length > 0
      ? `This is what you told me:\n\n${answers.join("\n")}\n\nI play scripts in place of a model, so the list itself has to wait.`
      : "You would rather not say. The list can wait.",
  );
};
