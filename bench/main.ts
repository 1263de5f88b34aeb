/*
 * Runs the measurements one after another, prints the figures of each as soon as it is done, and
 * ends with a table that sets every figure beside its bound. A measurement is a function that
 * gives rows, at once or by promise, and the rows gather in one shared list. One that throws adds
 * no rows and sets the exit code, and the rest still run.
 */
import { changedWorkspaces } from "./changed-workspaces.ts";
import { deliverMessages } from "./deliver-messages.ts";
import { fileEditor } from "./file-editor.ts";
import { firstVisit } from "./first-visit.ts";
import { firstWorkspace } from "./first-workspace.ts";
import { forgePoints } from "./forge-points.ts";
import { hostReports } from "./host-reports.ts";
import { hostSettings } from "./host-settings.ts";
import { inApp } from "./in-app.ts";
import { openAgent } from "./open-agent.ts";
import { pageLoad } from "./page-load.ts";
import { plugins } from "./plugins.ts";
import { providerSubagents } from "./provider-subagents.ts";
import { pullRequest } from "./pull-request.ts";
import type { Row } from "./row.ts";
import { schedules } from "./schedules.ts";
import { scrolling } from "./scrolling.ts";
import { settings } from "./settings.ts";
import { streamReducer } from "./stream-reducer.ts";
import { streaming } from "./streaming.ts";
import { terminalFlood } from "./terminal-flood.ts";
import { terminalOutput } from "./terminal-output.ts";
import { timelinePages } from "./timeline-pages.ts";
import { typing } from "./typing.ts";
import { unseenWords } from "./unseen-words.ts";
import { validateFrames } from "./validate-frames.ts";
import { yearOfUse } from "./year-of-use/year-of-use.ts";
import { largeDiff } from "./large-diff.ts";
import { longConversation } from "./long-conversation.ts";

/**
 * The order here is the order of running and of the table. The modules given to inApp stand inside
 * functions, so that each is started when its turn comes and not while this list is built.
 */
const measurements: (() => Row[] | Promise<Row[]>)[] = [
  pageLoad,
  firstVisit,
  firstWorkspace,
  changedWorkspaces,
  openAgent,
  longConversation,
  scrolling,
  streaming,
  typing,
  unseenWords,
  settings,
  schedules,
  hostReports,
  hostSettings,
  plugins,
  pullRequest,
  forgePoints,
  fileEditor,
  largeDiff,
  terminalOutput,
  terminalFlood,
  validateFrames,
  deliverMessages,
  streamReducer,
  providerSubagents,
  timelinePages,
  yearOfUse,
  () => inApp("./streamed-word.ts"),
  () => inApp("./replica-cache.ts"),
  () => inApp("./rich-text.ts"),
  () => inApp("./combobox.ts"),
  () => inApp("./model-search.ts"),
  () => inApp("./sidebar-model.ts"),
  () => inApp("./agent-history.ts"),
  () => inApp("./command-center.ts"),
  () => inApp("./file-tree.ts"),
  () => inApp("./pull-request-timeline.ts"),
  () => inApp("./live-file.ts"),
  () => inApp("./messages.ts"),
  () => inApp("./speech.ts"),
];

const rows: Row[] = [];
for (const measure of measurements) {
  // The try stands inside the loop, so a failure ends one measurement and not the run.
  try {
    const found = await measure();
    rows.push(...found);
    // All of it takes twenty minutes. Who waits sees how far it is.
    for (const { name, figure } of found) console.log(`${figure.toPrecision(3)}  ${name}`);
  } catch (error) {
    // The others are worth knowing all the same.
    console.error("[Bench] A measurement failed", error);
    // Setting the code rather than exiting lets the loop go on and the table still be printed.
    process.exitCode = 1;
  }
}
// The figure is rounded for show, but compared unrounded: 1.5004 against a bound of 1.5 shows as
// 1.5 and "NO".
console.table(
  rows.map(({ name, figure, bound }) => ({
    name,
    figure: Number(figure.toPrecision(3)),
    bound,
    held: figure <= bound ? "yes" : "NO",
  })),
);
