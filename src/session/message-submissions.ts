import type { AgentTimelineItem } from "../protocol/timeline-items.ts";
import type { UserMessageItem } from "./timeline/stream-item.ts";
import { lastSeqOf, type TimelineEntry } from "./timeline/timeline-entry.ts";
import type { TimelineCatchUpCursor } from "./timeline/timeline-range.ts";

/** A message that this app sent and that its agent's timeline does not show yet. */
export interface MessageSubmission {
  readonly clientMessageId: string;
  /** "accepted" once the daemon has taken it. */
  readonly status: "sending" | "accepted";
  /** As it is shown until then. */
  readonly message: UserMessageItem;
  /** What was held of the timeline when it was sent: it stands further down. */
  readonly sentAfter?: TimelineCatchUpCursor | undefined;
  /** The host never tells when the agent has begun with it. Once accepted, it says nothing of what the agent does. */
  readonly isUntracked?: boolean;
  /** The person has stopped the agent since, so a stop has to follow the message to the host. */
  readonly isStopped?: boolean;
}

type Submissions = readonly MessageSubmission[];

/** Whether this is the host's echo of the message that was sent under this id. Older hosts made the id their own. */
export function isEchoOf(item: AgentTimelineItem, clientMessageId: string): boolean {
  return item.type === "user_message" && (item.clientMessageId ?? item.messageId) === clientMessageId;
}

/**
 * The message that an echo in the timeline tells of. Older hosts echo a message under its client's id, or with no more
 * than its text: then it is the first with this text, if the echo came after the message was sent.
 */
export function matchSubmission(submissions: Submissions, echo: TimelineEntry): MessageSubmission | undefined {
  const { item } = echo;
  if (submissions.length === 0 || item.type !== "user_message") return undefined;
  const named = submissions.find(({ clientMessageId }) => isEchoOf(item, clientMessageId));
  if (named || item.clientMessageId) return named;
  return submissions.find(({ message, sentAfter }) => {
    const isLater = !sentAfter || echo.runs.length === 0 || lastSeqOf(echo) > sentAfter.endSeq;
    return isLater && message.text.trim() === item.text.trim();
  });
}

export function beginMessageSubmission(
  submissions: Submissions,
  submission: Omit<MessageSubmission, "status">,
): Submissions {
  return [...submissions, { ...submission, status: "sending" }];
}

export function acceptMessageSubmission(submissions: Submissions, clientMessageId: string): Submissions {
  const index = submissions.findIndex((it) => it.clientMessageId === clientMessageId && it.status !== "accepted");
  return index === -1 ? submissions : submissions.with(index, { ...submissions[index]!, status: "accepted" });
}

/** The person has not stopped the agent since. */
export const isUnstopped = ({ status, isStopped }: MessageSubmission) => status === "sending" && !isStopped;

/** Whatever is on its way to the agent is to be stopped once it is there. */
export function stopMessageSubmissions(submissions: Submissions): Submissions {
  if (!submissions.some(isUnstopped)) return submissions;
  return submissions.map((submission) => (isUnstopped(submission) ? { ...submission, isStopped: true } : submission));
}

export type RejectionOutcome =
  /** Nothing to do: the message has long been in the timeline, or its sending was never begun. */
  | "unknown"
  /** The message did not arrive, and is taken back. */
  | "rejected"
  /** The daemon had taken the message before the failure, so it stays. */
  | "accepted";

export function rejectMessageSubmission(
  submissions: Submissions,
  clientMessageId: string,
): { outcome: RejectionOutcome; submissions: Submissions } {
  const rejected = submissions.find((submission) => submission.clientMessageId === clientMessageId);
  if (!rejected) return { outcome: "unknown", submissions };
  if (rejected.status === "accepted") return { outcome: "accepted", submissions };
  return { outcome: "rejected", submissions: submissions.filter((submission) => submission !== rejected) };
}

const none: Submissions = [];
const isActive = ({ isUntracked, status }: MessageSubmission) => !isUntracked || status === "sending";

/** The submissions that make the agent count as at work. */
export function getActiveMessageSubmissions(submissions: Submissions | undefined): Submissions {
  return submissions?.every(isActive) === false ? submissions.filter(isActive) : (submissions ?? none);
}
