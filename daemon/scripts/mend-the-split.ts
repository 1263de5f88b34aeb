/*
 * Plays the repair of a rounding fault in the demo project, from the failing test to the commit.
 * The course depends on real results: tests that pass at the start end it early, planning mode
 * ends it after the plan, and tests that still fail after the edit keep it from committing.
 * Helpers play the parts in between, such as the delegated search and the page that is looked up.
 * `nextTask` moves the list of tasks along and has to be called in step with the work.
 */
import type { Script, Turn } from "../world/agents/turn.ts";
import type { Work } from "../world/agents/work.ts";
import { startTodoList } from "./todo-list.ts";
import { edit, onlyPlanned, read, run, search } from "./tools.ts";

/**
 * The text that the edit replaces, so it has to match `src/split.js` down to the indentation.
 */
const rounded = `  const share = Math.round(total / people.length);
  return new Map(people.map((name) => [name, share]));`;
/**
 * For 1000 cents and three people the share is 333 with 1 left, so the first pays 334 and the sum
 * is 1000 again. The closing message quotes this same text.
 */
const handedOut = `  const share = Math.floor(total / people.length);
  const left = total % people.length;
  return new Map(people.map((name, index) => [name, share + (index < left ? 1 : 0)]));`;

const plan = `1. Round every share **down**, so that nobody pays for a cent that isn't there.
2. Hand the cents that are left to the first people on the list, one each.
3. Leave \`splitReceipt\` alone: it adds up what \`splitEvenly\` gives it.`;

/** Finds out why a cent goes missing in the demo project, mends it, and asks before it commits. */
export const mendTheSplit: Script = async (turn) => {
  // `nextTask` is called once before each of the four tasks and once more after the last, five
  // times in all.
  const nextTask = startTodoList(turn, [
    { text: "See the test fail", activeForm: "Running the tests" },
    { text: "Find where the cent goes", activeForm: "Looking for the cent" },
    { text: "Mend the split", activeForm: "Mending the split" },
    { text: "Check it with a real receipt", activeForm: "Splitting Friday's receipt" },
  ]);
  await turn.say("I'll start with the tests, to see the fault for myself.");
  nextTask();
  const before = await run(turn, "npm test");
  // Without a failing test there is nothing to mend, as when the project was mended in an earlier
  // turn.
  if (before.exitCode === 0) return tellThatAllIsWell(turn, nextTask);

  nextTask();
  await turn.think(
    "10 euros for three people come to 999 cents. So it isn't the sum that is wrong, it's the shares: each is rounded on " +
      "its own. Who else counts on them?",
  );
  await Promise.all([read(turn, "src/split.js"), search(turn, "splitEvenly("), read(turn, "test/split.test.js")]);
  // The other worker's return value comes back as `report` and goes into the next thought.
  const report = await turn.delegate(
    { title: "Look for other rounding", description: "Does anything else in this project round money?" },
    lookForRounding,
  );
  await turn.think(`${report}\n\nGood: one place to mend. The usual way out is to round down and hand out the rest.`);
  await lookUpTheMethod(turn);
  await turn.call("plan", { type: "plan", text: plan }, async () => ({ detail: { type: "plan", text: plan } }), {
    approved: true,
  });

  // Up to here the script has made no edit, so planning mode can see the whole search and the
  // plan.
  if (turn.isPlanning) return turn.say(onlyPlanned);

  nextTask();
  await edit(turn, "src/split.js", rounded, handedOut);
  const after = await run(turn, "npm test");
  await compact(turn);
  // Checked before the receipt and the commit, so an edit that didn't help is never committed.
  if (after.exitCode !== 0) {
    return turn.say("The tests still fail: `src/split.js` is not as I would have it. Have a look before I go on.");
  }

  nextTask();
  const { output } = await run(turn, "node src/supper.js receipts/friday.txt");
  nextTask();
  turn.tell({
    type: "notification",
    level: "warning",
    message: "README.md has changes that are not committed. I leave them as they are.",
  });
  // False for a refusal as well as for a commit that failed; the summary says "not committed" for
  // both.
  const committed = await commit(turn);
  await turn.say(summarize(output, committed));
};

async function tellThatAllIsWell(turn: Turn, nextTask: () => void): Promise<void> {
  // The first task was already begun, so four more calls bring the list to its end.
  for (let task = 0; task < 4; task++) nextTask();
  await turn.say(
    "Every test passes, **the shares add up** to the bill already. There's nothing for me to mend here. If you have a " +
      "receipt that comes out wrong, put it into `receipts/` and I'll look at it.",
  );
}

/**
 * Takes a `Work` and not a `Turn`, since it runs as the delegated part. The answer is both said
 * there and returned to the one who delegated.
 */
async function lookForRounding(work: Work): Promise<string> {
  await work.think("Anything that calls Math.round, floor or ceil on an amount.");
  await search(work, "Math.");
  await read(work, "src/tip.js");
  const answer = "`addTip` rounds up to half a euro, once, before the bill is split. Nothing else loses a cent.";
  await work.say(answer);
  return answer;
}

async function lookUpTheMethod(turn: Turn): Promise<void> {
  const request = {
    type: "fetch" as const,
    url: "https://example.org/articles/largest-remainder",
    prompt: "How are the units that are left over handed out?",
  };
  // Nothing is fetched: the result is a fixed text that arrives after a pause, and the reported
  // duration is set to fit that pause.
  await turn.call("WebFetch", request, async () => {
    await turn.pause(1400);
    const result = "Everyone first gets their share rounded down. What is left goes out one by one, until it is gone.";
    return { detail: { ...request, result, code: 200, codeText: "OK", bytes: 18_204, durationMs: 1380 } };
  });
}

/**
 * Only tells of a compaction. The two messages carry the same trigger and token count and differ
 * in their status.
 */
async function compact(turn: Turn): Promise<void> {
  turn.tell({ type: "compaction", status: "loading", trigger: "auto", preTokens: 164_200 });
  await turn.pause(2500);
  turn.tell({ type: "compaction", status: "completed", trigger: "auto", preTokens: 164_200 });
}

async function commit(turn: Turn): Promise<boolean> {
  // The path after `--` limits the commit to that file, so other changes in the folder, such as
  // those in README.md, stay uncommitted.
  const command = 'git commit --quiet --message "Hand out the cents that are left over" -- src/split.js';
  const isAllowed = await turn.mayUse({
    name: "Bash",
    title: "Commit the change?",
    description: "Only src/split.js, on the branch you are on.",
    detail: { type: "shell", command, cwd: turn.cwd },
  });
  // The command runs only after a yes, and it is the same string that the request showed.
  return isAllowed && (await run(turn, command)).exitCode === 0;
}

function summarize(output: string, committed: boolean): string {
  // Turns "Ana: €20.00" into "| Ana | €20.00 |". Only the first colon with a space is replaced, so
  // each line gives two cells.
  const rows = output
    .trim()
    .split("\n")
    .map((line) => `| ${line.replace(": ", " | ")} |`);
  return `The missing cent is found. \`splitEvenly\` rounded every share by itself, so three people paid €9.99 for a bill of €10.00. Now it rounds down and hands out what is left:

\`\`\`js
${handedOut}
\`\`\`

Friday's receipt comes to exactly €60.00 again:

| Who | Pays |
| --- | ---: |
${rows.join("\n")}

All tests pass. ${
    committed
      ? "The change is **committed**."
      : "The change is in `src/split.js`, **not committed**, for you to look at."
  }`;
}
