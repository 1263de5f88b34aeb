/*
 * Shows an agent's tool calls in the forms the timeline gives them: single rows, unfinished and
 * failed rows, very long ones, collapsed runs, opened details and task lists. One table of sample
 * calls feeds most exhibits, either directly as props or, for the runs, turned into timeline items
 * first. The exhibits pick from that table by position, so its order is part of how the page
 * works. A sheet provider surrounds them all.
 */
import { useState } from "react";
import { View } from "react-native";
import { OverviewToolCallGroupView } from "@/agent/tool-calls/overview-tool-call-group-view";
import { TaskListRow } from "@/agent/tool-calls/task-list-row";
import { ToolCall } from "@/agent/tool-calls/tool-call";
import { buildOverviewGroup, describeToolCall } from "@/agent/tool-calls/tool-call-groups";
import { ToolCallSheetProvider } from "@/agent/tool-calls/tool-call-sheet";
import type { ToolCallDetail } from "@/protocol/tool-call-detail";
import type { ToolCallItem } from "@/session/timeline/stream-item";
import { Exhibit } from "./_layout";

/**
 * The file paths in `calls` are built from this, and the same value is passed to the rows as their
 * working directory.
 */
const cwd = "/home/mara/split";

/**
 * The backslashes keep the inner template literal as text, so `${name}` is part of the sample and
 * not evaluated here. The overlong comment tries how a line wider than the screen is handled.
 */
const source = `import { formatAmount } from "./money.js";

/** Who owes whom, in as few payments as possible. */
export function settle(balances) {
  const debts = [...balances].filter(([, cents]) => cents < 0);
  for (const [name, cents] of debts) {
    console.log(\`\${name} owes \${formatAmount(-cents)}\`); // a line that is a good deal longer than any telephone is wide, and than most windows too
  }

  return debts.length;
}
`;

/**
 * Positions matter. The first three serve the exhibit of unfinished calls, 3, 4 and 6 form the
 * running group, and `slice(0, -1)` leaves out the plan because it stands last. A call added at
 * the end would bring the plan into those lists and drop out itself. "Edit" occurs twice, so the
 * rows use the index as key and not the name.
 */
const calls: [name: string, detail: ToolCallDetail][] = [
  [
    "Bash",
    {
      type: "shell",
      command: "npm test -- --run src/settle.test.js\n",
      output:
        "\n RUN  v5.0.0 /home/mara/split\n\n ✓ src/settle.test.js (3 tests) 4ms\n\n Test Files  1 passed (1)\n      Tests  3 passed (3)\n",
      exitCode: 0,
    },
  ],
  ["Read", { type: "read", filePath: `${cwd}/src/settle.js`, content: source, offset: 98 }],
  [
    "Edit",
    {
      type: "edit",
      filePath: `${cwd}/src/settle.js`,
      oldString: "  const share = Math.round(total / people.length);\n  return people.map(() => share);\n",
      newString:
        "  const share = Math.floor(total / people.length);\n  const rest = total - share * people.length;\n  return people.map((_, index) => share + (index < rest ? 1 : 0));\n",
    },
  ],
  [
    "Edit",
    {
      type: "edit",
      filePath: `${cwd}/Makefile`,
      unifiedDiff:
        "diff --git a/Makefile b/Makefile\n--- a/Makefile\n+++ b/Makefile\n@@ -1,3 +1,4 @@\n test:\n-\tnpm test\n+\tnpm run lint\n+\tnpm test -- --run\n \n",
    },
  ],
  [
    "MultiEdit",
    {
      type: "edit",
      filePath: `${cwd}/NOTES`,
      oldString: "The rest goes to nobody.",
      newString: "The rest goes to whoever paid first.",
    },
  ],
  [
    "Write",
    { type: "write", filePath: `${cwd}/receipts/sunday.json`, content: '{ "what": "Brunch", "cents": 4200 }\n' },
  ],
  [
    "Grep",
    {
      type: "search",
      query: "formatAmount",
      toolName: "grep",
      content: "src/money.js:3:export function formatAmount(cents) {",
      filePaths: ["src/money.js", "src/settle.js"],
    },
  ],
  [
    "WebSearch",
    {
      type: "search",
      query: "how to split a bill fairly",
      webResults: [
        { title: "The largest remainder method", url: "https://example.org/remainder" },
        { title: "Splitting a bill", url: "https://example.org/bill" },
      ],
    },
  ],
  ["WebFetch", { type: "fetch", url: "https://example.org/tipping", result: "Ten percent is usual.", code: 200 }],
  [
    "worktree_setup",
    {
      type: "worktree_setup",
      worktreePath: "/home/mara/worktrees/csv",
      branchName: "csv-export",
      log: "",
      commands: [],
    },
  ],
  [
    "Task",
    {
      type: "sub_agent",
      subAgentType: "reviewer",
      description: "Review the change",
      childSessionId: "5f2c",
      log: "[Read] src/split.js\n[run_command] npm test\n[Think]\nThe rounding is sound.\n",
    },
  ],
  ["remember", { type: "plain_text", label: "Remembered", text: "Amounts are whole cents everywhere.", icon: "brain" }],
  ["mcp__tracker__close_issue", { type: "unknown", input: { issue: 12, reason: "mended" }, output: { closed: true } }],
  [
    "mcp__ruvak__create_agent",
    {
      type: "unknown",
      input: {
        initialPrompt: "Look over the rounding in settle.js, and say what you would change.",
        title: "Second pair of eyes",
        provider: "claude",
        settings: { model: "sonnet", labels: ["review", "money"] },
        notifyOnFinish: true,
      },
      output: { content: [{ type: "text", text: '{"agentId":"a81f","status":"running","currentModeId":null}' }] },
    },
  ],
  ["plan", { type: "plan", text: "1. Round down.\n2. Hand out the rest, a cent each." }],
];

/**
 * Puts the line's index in place of the first "0" alone, since `replace` with a string changes one
 * match. `repeat(3, "const b0 = 1;")` gives b0, b1 and b2 on three lines, without a line break at
 * the end. A text that holds another "0" before the intended one would be numbered in the wrong
 * place.
 */
const repeat = (count: number, text: string) =>
  Array.from({ length: count }, (_, index) => text.replace("0", String(index))).join("\n");

/** What agents really read and print: opening it must not stop the page. */
const long: [name: string, detail: ToolCallDetail][] = [
  ["Read", { type: "read", filePath: "src/two-thousand-lines.ts", content: repeat(2000, "export const a0 = [1];") }],
  ["Bash", { type: "shell", command: "seq 20000", output: repeat(20_000, "0") }],
  [
    "Edit",
    {
      type: "edit",
      filePath: "src/five-thousand-lines.ts",
      oldString: repeat(5000, "const b0 = 1;"),
      newString: repeat(5000, "const c0 = 1;"),
    },
  ],
];

/**
 * Passed as `args` of the "thinking" row, once closed and once open. The empty line makes it two
 * paragraphs.
 */
const thought =
  "The shares must add up to the total.\n\nSo round down first, and hand out what is left, one cent each.";

/**
 * Wraps a sample in the shape of a timeline item that came from an agent. The status has just two
 * values because `error` is fixed at null.
 */
function toItem(status: "completed" | "running", index: number): ToolCallItem {
  // The index must lie within `calls`: the `!` quiets the type checker only, and taking apart
  // `undefined` would throw.
  const [name, detail] = calls[index]!;
  const data = { provider: "claude", callId: `${index}`, name, detail, status, error: null };
  // Item and call share the index as their id, so ids are unique within a run as long as no index
  // is repeated. The fixed timestamp keeps items the same from one render to the next.
  return { kind: "tool_call", id: `${index}`, timestamp: new Date(0), payload: { source: "agent", data } };
}

/**
 * Builds the summary of a run and renders its calls only while it is open, so a closed group costs
 * no detail views.
 */
function Group({ items, isOpen }: { items: ToolCallItem[]; isOpen: boolean }) {
  // `isOpen` sets the starting state alone; a later change of the prop would have no effect.
  const [expanded, setExpanded] = useState(isOpen);
  const [first] = items;
  // Needs at least one item, as the first gives the group its id and the last is its latest call.
  // An empty list would throw on `first!.id`. For the items 3, 4 and 6 the id is "3" and the
  // latest call is 6.
  const group = buildOverviewGroup({ id: first!.id, calls: items, latest: items.at(-1)!, isSealed: true });
  // The description is spread first and `toolName` set after it, because the description calls
  // that field `name`. The callback's first argument is not needed, since a group knows its own
  // state.
  return (
    <OverviewToolCallGroupView group={group} expanded={expanded} onExpandedChange={(_, next) => setExpanded(next)}>
      {expanded &&
        items.map((item, index) => (
          <ToolCall
            key={item.id}
            {...describeToolCall(item)}
            toolName={describeToolCall(item).name}
            cwd={cwd}
            maxDetailHeight={200}
            isLastInSequence={index === items.length - 1}
          />
        ))}
    </OverviewToolCallGroupView>
  );
}

/**
 * Logs the path in place of opening anything. Only the rows of the first exhibit receive it.
 */
const openFile = (path: string) => console.log("open", path);

/**
 * The exhibit of unfinished calls turns each of three samples into three rows, with keys such as
 * "0r", "0f" and "0c", and adds a read whose path is still empty: ten rows in all. The long
 * samples are keyed by name, so their names must differ. "Open" is the exhibit that goes through
 * the whole table, plan included, and it adds a failure whose error is an object where the earlier
 * ones have a string.
 */
export default function ToolCallsPage() {
  return (
    <ToolCallSheetProvider>
      <Exhibit title="One after another">
        <View>
          <ToolCall toolName="thinking" args={thought} status="completed" />
          {calls.slice(0, -1).map(([name, detail], index) => (
            <ToolCall
              key={index}
              toolName={name}
              detail={detail}
              status="completed"
              cwd={cwd}
              onOpenFilePath={openFile}
            />
          ))}
        </View>
      </Exhibit>
      <Exhibit title="Running, failed, canceled">
        <View>
          {calls
            .slice(0, 3)
            .flatMap(([name, detail], index) => [
              <ToolCall key={`${index}r`} toolName={name} detail={detail} status="running" cwd={cwd} />,
              <ToolCall
                key={`${index}f`}
                toolName={name}
                detail={detail}
                status="failed"
                error="No such file"
                cwd={cwd}
              />,
              <ToolCall key={`${index}c`} toolName={name} detail={detail} status="canceled" cwd={cwd} />,
            ])}
          <ToolCall toolName="Read" detail={{ type: "read", filePath: "" }} status="running" />
        </View>
      </Exhibit>
      <Exhibit title="Long">
        <View>
          {long.map(([name, detail]) => (
            <ToolCall key={name} toolName={name} detail={detail} status="completed" />
          ))}
        </View>
      </Exhibit>
      <Exhibit title="Runs">
        <View>
          <Group items={[0, 1, 2].map((index) => toItem("completed", index))} isOpen={false} />
          <Group items={[3, 4, 6].map((index) => toItem("running", index))} isOpen={false} />
          <Group items={calls.slice(0, -1).map((_, index) => toItem("completed", index))} isOpen />
        </View>
      </Exhibit>
      <Exhibit title="Open">
        <View>
          <ToolCall toolName="thinking" args={thought} status="executing" defaultExpanded forceInline />
          {calls.map(([name, detail], index) => (
            <ToolCall key={index} toolName={name} detail={detail} status="completed" cwd={cwd} defaultExpanded />
          ))}
          <ToolCall
            toolName="Bash"
            detail={{ type: "shell", command: "npm run deploy" }}
            status="failed"
            error={{ message: "The tool gave up after 30 seconds." }}
            defaultExpanded
          />
          <ToolCall toolName="Read" detail={{ type: "read", filePath: "" }} status="running" defaultExpanded />
          <ToolCall
            toolName="Read"
            detail={{ type: "read", filePath: "src/a.js" }}
            status="completed"
            defaultExpanded
          />
        </View>
      </Exhibit>
      <Exhibit title="Tasks">
        <View>
          <TaskListRow task={{ text: "Find where the cent goes", completed: true }} />
          <TaskListRow task={{ text: "Mend it", activeForm: "Mending it", completed: false, status: "in_progress" }} />
          <TaskListRow task={{ text: "Write a test", completed: false }} />
        </View>
      </Exhibit>
    </ToolCallSheetProvider>
  );
}
