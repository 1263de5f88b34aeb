/*
 * Builds the texts and labels with which an activity, a thread or a check is attached to a chat.
 * Each builder opens with the same lines about the pull request, adds those for which there is a
 * value, and joins them into one text. The two `canAdd` functions tell the cards and rows
 * beforehand whether to offer this. Ids start with the number of the pull request, so equal ids
 * from two numbers don't collide.
 */
import type { CheckAnnotation, CheckFailedJob, CheckoutCheckDetails } from "@/protocol/pull-request-messages";
import type { ForgeContextAttachment } from "@/session/composer-attachment";
import { getForgePresentation } from "../forge/forge-presentation";
import { formatPullRequestActivityLocation, formatPullRequestThreadPath } from "./activity-location";
import { formatAge } from "./age";
import type { PrPaneCheck, PrPaneData } from "./pull-request";
import type { PrPaneActivity, PrThreadEntry } from "./timeline";

// Parts of a pull request as texts that an agent reads.

type PullRequest = Pick<PrPaneData, "forge" | "number" | "title" | "url">;

/**
 * Requesting changes says something even without a text, while a blank approval or comment
 * doesn't. The review card asks this too, so it offers no button for what the builder below would
 * turn down.
 */
export function canAddPullRequestActivityToChat(activity: PrPaneActivity): boolean {
  if (activity.body.trim()) return true;
  return activity.kind === "review" && activity.reviewState === "changes_requested";
}

/**
 * Goes by the raw status. The builder for checks doesn't ask again, so a caller has to.
 */
export const canAddPullRequestCheckLogsToChat = ({ status }: PrPaneCheck): boolean => status === "failure";

/** The lines with which each of these texts begins. */
function describeRequest({ forge, number, title, url }: PullRequest, part: string): string[] {
  const { brandLabel, changeRequestNoun, numberPrefix } = getForgePresentation(forge);
  // "pull request" becomes "Pull request". The noun must not be empty, or there is no first letter
  // and this throws.
  const noun = changeRequestNoun[0]!.toUpperCase() + changeRequestNoun.slice(1);
  return [
    `${brandLabel} ${changeRequestNoun} ${part}`,
    `${noun}: ${numberPrefix}${number} ${title}`,
    `${noun} URL: ${url}`,
  ];
}

const formatSubtitle = ({ forge, number, title }: PullRequest) =>
  `${getForgePresentation(forge).numberPrefix}${number} ${title}`;

/** Null for what says nothing: an approval without a word. */
export function buildPullRequestActivityContextAttachment(
  request: PullRequest,
  activity: PrPaneActivity,
): ForgeContextAttachment | null {
  if (!canAddPullRequestActivityToChat(activity)) return null;
  const { id, kind, author, body, createdAt, url } = activity;
  const location = formatPullRequestActivityLocation(activity);
  // Optional lines are spread from arrays that may be empty, so a missing one leaves no gap. A
  // blank review that requests changes simply ends after its age, or its location if it has one.
  const lines = [
    ...describeRequest(request, kind),
    `URL: ${url}`,
    `Author: ${author}`,
    ...(activity.kind === "review" ? [`State: ${activity.reviewState}`] : []),
    `Created: ${formatAge(createdAt)}`,
    ...(location ? [`Location: ${location}`] : []),
    ...(body.trim() ? ["", body.trim()] : []),
  ];
  // Activity "abc" of number 12 gets the id "12:abc", and a review the kind
  // "forge.change_request_review".
  return {
    kind: `forge.change_request_${kind}`,
    id: `${request.number}:${id}`,
    title: author,
    subtitle: formatSubtitle(request),
    text: lines.join("\n"),
    url,
  };
}

/** Null when no comment in the thread has a text. */
export function buildPullRequestThreadContextAttachment(
  request: PullRequest,
  { id, location, comments }: PrThreadEntry,
): ForgeContextAttachment | null {
  // Taken from all comments, blank or not, because its link stands for the thread. Blank ones are
  // left out of the text alone.
  const [first] = comments;
  const written = comments.filter(({ body }) => body.trim());
  if (!first || written.length === 0) return null;
  const lines = [...describeRequest(request, "review thread"), `URL: ${first.url}`];
  if (location) {
    lines.push(`Location: ${formatPullRequestThreadPath(location)}`);
    // Undefined means that the state isn't known, so the line is left out rather than claiming
    // "unresolved".
    if (location.isResolved !== undefined)
      lines.push(`Thread state: ${location.isResolved ? "resolved" : "unresolved"}`);
    if (location.isOutdated) lines.push("Note: this thread is outdated (the code it refers to has changed)");
  }
  // Each comment starts with its author, and a line of dashes parts it from the next, so that the
  // reader can tell who said what.
  const said = written.map(({ author, createdAt, body }) => `${author} (${formatAge(createdAt)}):\n${body.trim()}`);
  return {
    kind: "forge.change_request_comment",
    id: `${request.number}:${id}`,
    title: location ? formatPullRequestThreadPath(location) : "Discussion thread",
    subtitle: formatSubtitle(request),
    text: [...lines, "", said.join("\n\n---\n\n")].join("\n"),
    url: first.url,
  };
}

/**
 * Gives an array to spread: one line, or none when the value is null, undefined or empty.
 */
const named = (label: string, value: string | null | undefined) => (value ? [`${label}: ${value}`] : []);

/** Without details, what the pull request itself tells of the check has to do. */
export function buildPullRequestCheckContextAttachment(
  request: PullRequest,
  check: PrPaneCheck,
  details: CheckoutCheckDetails | null,
): ForgeContextAttachment {
  const { name, status, url, detailRef } = check;
  // With `||` an empty address falls through to the next one as well, which `??` would let stand.
  // If both are missing, the check's own address is used below.
  const detailsUrl = details?.detailsUrl || details?.url;
  const lines = [
    ...describeRequest(request, "check"),
    `Check: ${name}`,
    `Status: ${status}`,
    ...named("Conclusion", details?.conclusion),
    `Check URL: ${url}`,
    ...named("Details URL", detailsUrl),
    ...named("Output title", details?.output?.title),
    ...named("Output summary", details?.output?.summary),
    ...(details?.output?.text ? ["Output text:", details.output.text] : []),
    ...describeAnnotations(details?.annotations ?? []),
    ...describeFailedJobs(details?.failedJobs ?? []),
  ];
  if (details?.truncated) {
    const { brandLabel } = getForgePresentation(request.forge);
    lines.push("", `Note: Check details were truncated by ${brandLabel}/API or local caps.`);
  }
  // The run id tells apart checks of the same name. With run 77 of number 12 the attachment is
  // "12:check-run:77"; without one, a check "build" becomes "12:check:build".
  const id = detailRef?.checkRunId ? `check-run:${detailRef.checkRunId}` : `check:${name}`;
  return {
    kind: "forge.change_request_check",
    id: `${request.number}:${id}`,
    title: name,
    subtitle: formatSubtitle(request),
    text: lines.join("\n"),
    url: detailsUrl || url,
  };
}

/**
 * The blank line and the heading come along only when there is something to list.
 */
function describeAnnotations(annotations: readonly CheckAnnotation[]): string[] {
  return annotations.length > 0 ? ["", "Annotations:", ...annotations.map(describeAnnotation)] : [];
}

function describeAnnotation({ path, startLine, endLine, annotationLevel, message }: CheckAnnotation): string {
  // Start 3 and end 5 give ":3-5", start 3 alone ":3". An end without a start is dropped.
  const lines = startLine === undefined ? "" : `:${startLine}${endLine === undefined ? "" : `-${endLine}`}`;
  const place = path ? path + lines : "unknown location";
  // With all parts present a line reads "- src/a.ts:3-5 failure: Missing semicolon"; level and
  // message each bring their own separator, so none is left dangling. Without a path the line
  // numbers go too.
  return `- ${place}${annotationLevel ? ` ${annotationLevel}` : ""}${message ? `: ${message}` : ""}`;
}

function describeFailedJobs(jobs: readonly CheckFailedJob[]): string[] {
  return jobs.length > 0 ? ["", "Failed jobs:", ...jobs.flatMap(describeFailedJob)] : [];
}

function describeFailedJob({ name, conclusion, status, url, logTail, logTruncated }: CheckFailedJob): string[] {
  // The conclusion comes before the status, which stands in while there is none. Each line of the
  // log is indented by two spaces, like its fence, so that the block stays part of the list item.
  return [
    `- ${name}: ${conclusion || status || "unknown"}`,
    ...(url ? [`  ${url}`] : []),
    ...(logTail ? ["  ```", ...logTail.split("\n").map((line) => `  ${line}`), "  ```"] : []),
    ...(logTruncated ? ["  Log tail truncated to the latest capped lines."] : []),
  ];
}
