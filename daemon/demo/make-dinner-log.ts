import { newId } from "../../src/base/random.ts";
import type { AgentTimelineItem } from "../../src/protocol/timeline-items.ts";
import type { NewRow } from "../world/agents/agent-timeline.ts";
import { PastPace } from "../world/agents/pace.ts";
import { estimateUsage } from "../world/agents/usage.ts";
import type { World } from "../world/world.ts";

const day = 24 * 60 * 60 * 1000;
/** In the conversation, from one entry to the next. */
const pace = 150 * 1000;

const places = [
  "Lucia's",
  "the noodle place",
  "the harbour",
  "the long table",
  "Café Ostra",
  "the night market",
  "Theo's kitchen",
];
const dishes = [
  "Margherita",
  "Dumplings",
  "Pea soup",
  "Grilled sardines",
  "Two coffees",
  "Almond cake",
  "House red",
  "Bread and oil",
];
const people = ["Ana", "Ben", "Cleo", "Dana", "Emil", "Farah", "Gus"];

interface Dinner {
  index: number;
  place: string;
  who: string[];
  lines: { dish: string; cents: number }[];
  path: string;
}

const pick = <Value>(values: readonly Value[], index: number) => values[index % values.length]!;
const euros = (cents: number) => (cents / 100).toFixed(2);
const totalOf = ({ lines }: Dinner) => lines.reduce((sum, { cents }) => sum + cents, 0);

function planDinner(index: number): Dinner {
  const lines = Array.from({ length: 2 + (index % 5) }, (_, line) => ({
    dish: pick(dishes, index * 3 + line),
    cents: 350 + ((index * 137 + line * 411) % 2300),
  }));
  const who = Array.from({ length: 2 + (index % 4) }, (_, seat) => pick(people, index + seat * 2));
  return { index, place: pick(places, index), who: [...new Set(who)], lines, path: `receipts/dinner-${index + 1}.txt` };
}

const prompts: readonly ((dinner: Dinner) => string)[] = [
  ({ place, who }) => `We were at ${place} last night, ${who.join(" and ")}. Can you enter the receipt?`,
  ({ place }) => `Next one: ${place}. The photo is in the receipts folder.`,
  ({ who }) => `${who[0]} says the last split was wrong. Look at it again, and then enter tonight's dinner.`,
  ({ place, who }) =>
    `${place} again.\n\n- ${who[0]} paid\n- the tip is in it already\n- one dish was shared by everyone\n\nEnter it, and tell me who is behind by now.`,
  () => "And this one.",
  ({ place }) =>
    `<spoken-input>${place}, and it was my turn to pay.</spoken-input>\n<instruction>This message was spoken by the user. Answer briefly.</instruction>`,
];

const closings: readonly ((dinner: Dinner) => string)[] = [
  (dinner) =>
    `That was **${euros(totalOf(dinner))} €** at ${dinner.place}, and everyone owes their part:\n\n${dinner.who
      .map((name) => `- ${name}: ${euros(Math.floor(totalOf(dinner) / dinner.who.length))} €`)
      .join("\n")}`,
  (dinner) =>
    `It is in the log now.\n\n| Dish | Price |\n| --- | ---: |\n${dinner.lines
      .map(({ dish, cents }) => `| ${dish} | ${euros(cents)} |`)
      .join("\n")}\n\nThe prices are as they stand on the receipt; the tip is not in them.`,
  (dinner) =>
    `Entered. This is what the file holds:\n\n\`\`\`text\n${describeReceipt(dinner)}\n\`\`\`\n\nIf a name is missing, say so, and I'll split it anew.`,
  (dinner) =>
    `Done. Dish by dish, the evening at ${dinner.place} looked like this:\n\n![What each dish cost](${drawPrices(dinner)})\n\nThe longest bar is ${
      dinner.lines.toSorted((one, other) => other.cents - one.cents)[0]!.dish
    }.`,
  ({ who }) =>
    `${who[0]} was right: a cent was missing. \`split()\` gives it to whoever stands first now, and the older dinners stay as they are. Nobody has to pay anything back.`,
];

const describeReceipt = ({ lines, who }: Dinner) =>
  lines
    .map(({ dish, cents }, index) => `${dish.padEnd(18)}${euros(cents).padStart(7)}  ${pick(who, index)}`)
    .join("\n");

function drawPrices({ lines }: Dinner): string {
  const bars = lines
    .map(({ cents }, row) => `<rect x="8" y="${8 + row * 28}" width="${cents / 8}" height="20" rx="4" fill="#7c9a5e"/>`)
    .join("");
  const size = `width="360" height="${lines.length * 28 + 12}"`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${bars}</svg>`;
  return `data:image/svg+xml;base64,${Buffer.from(drawing).toString("base64")}`;
}

/** What the agent does with a receipt, again and again. */
function describeCall(dinner: Dinner, step: number): AgentTimelineItem {
  const call = { type: "tool_call" as const, callId: newId(), status: "completed" as const, error: null };
  const { path: filePath, place } = dinner;
  const content = describeReceipt(dinner);
  switch (step % 5) {
    case 0:
      return { ...call, name: "Read", detail: { type: "read", filePath, content } };
    case 1:
      return {
        ...call,
        name: "Grep",
        detail: { type: "search", query: place, toolName: "grep", content: `log.md: ${place}`, numMatches: step },
      };
    case 2: {
      const command = `node src/supper.js ${filePath}`;
      if (dinner.index % 9 > 0)
        return { ...call, name: "Bash", detail: { type: "shell", command, output: content, exitCode: 0 } };
      const detail = { type: "shell" as const, command, output: "No price in line 2\n", exitCode: 1 };
      return {
        ...call,
        name: "Bash",
        detail,
        status: "failed",
        error: { message: "The command ended with exit code 1." },
      };
    }
    case 3:
      return {
        ...call,
        name: "Edit",
        detail: {
          type: "edit",
          filePath: "log.md",
          oldString: "## Next",
          newString: `## ${place}\n\n${content}\n\n## Next`,
        },
      };
    default:
      return { ...call, name: "Write", detail: { type: "write", filePath, content } };
  }
}

const say = (text: string) => ({ type: "assistant_message" as const, text, messageId: newId() });

/** Besides its calls, each dinner has so many entries. */
const saidEachTime = 4;

function describeEvening(dinner: Dinner, calls: number): AgentTimelineItem[] {
  const { index, place, lines } = dinner;
  const done = Array.from({ length: calls }, (_, step) => describeCall(dinner, step));
  const half = Math.ceil(calls / 2);
  return [
    { type: "user_message", text: pick(prompts, index)(dinner), messageId: newId() },
    { type: "reasoning", text: `${lines.length} dishes. First what ${place} looked like the last time.` },
    ...done.slice(0, half),
    say(`I have the receipt. ${pick(lines, index).dish} is hard to read, so I compare it with the menu.`),
    ...done.slice(half),
    say(pick(closings, index)(dinner)),
  ];
}

/** Everything that was said over some weeks of dinners: exactly so many entries, up to the day before yesterday. */
function* describeDinners(length: number): Generator<NewRow> {
  let time = Date.now() - 2 * day - length * pace;
  for (let index = 0, left = length; left > 0; index += 1) {
    const usual = 6 + ((index * 7) % 23);
    // The last one takes what would be too little for another.
    const isLast = left < usual + 2 * saidEachTime;
    const items = describeEvening(planDinner(index), isLast ? left - saidEachTime : usual);
    left -= items.length;
    const turnId = newId();
    for (const item of items) yield { item, turnId, timestamp: new Date((time += pace)).toISOString() };
  }
}

/** A conversation that has gone on for weeks, to see how the app copes with that. It is written down in one go. */
export async function makeDinnerLog(world: World, workspaceId: string, length = 10_000): Promise<void> {
  const rows = [...describeDinners(length)];
  const start = new Date(rows[0]!.timestamp);
  const end = rows.at(-1)!.timestamp;
  const config = {
    provider: "scripted",
    cwd: world.workspaces.get(workspaceId).directory,
    title: "Every dinner so far",
  };
  const agent = await world.agents.create({ id: newId(), config, workspaceId }, new PastPace(start));
  agent.timeline.append(...rows);
  agent.pace = new PastPace(new Date(end));
  agent.change({ lastUserMessageAt: end, lastUsage: estimateUsage(agent.timeline.entries) });
  agent.pace = world.pace;
}
