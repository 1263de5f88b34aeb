/*
 * Asks for permission twice: one question gets answered from elsewhere after eight seconds, the
 * other hears its answer late.
 */
import { newId } from "../../src/base/random.ts";
import type { Script } from "../world/agents/turn.ts";

const elsewhereAfterMs = 8000;
const slowness = 15_000;

/** For what an app has to bear when it is not alone, and when the line is slow. */
export const askAtBadTimes: Script = async (turn) => {
  // Chosen here, so that the script can answer its own question by it.
  const id = newId();
  const first = turn.ask({
    id,
    kind: "tool",
    name: "Bash",
    title: "Run the tests?",
    description: "In a few seconds somebody answers this on another device.",
    detail: { type: "shell", command: "npm test" },
  });
  let isAnswered = false;
  // Without the empty handler a rejection during the pause would go unhandled; awaiting `first`
  // below still throws it.
  void first.then(
    () => (isAnswered = true),
    () => {},
  );
  await turn.pause(elsewhereAfterMs);
  if (!isAnswered) turn.answer(id, { behavior: "allow" });
  await turn.say((await first).behavior === "allow" ? "Someone said yes." : "Someone said no.");

  turn.listensAfterMs = slowness;
  const { behavior } = await turn.ask({
    kind: "tool",
    name: "Bash",
    title: "Push the branch?",
    description: "Your answer takes 15 seconds to get here.",
    detail: { type: "shell", command: "git push" },
  });
  turn.listensAfterMs = 0;
  await turn.say(`That took a while, but now I know: you said ${behavior === "allow" ? "yes" : "no"}.`);
};
