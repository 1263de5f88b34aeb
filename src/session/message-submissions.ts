/** A message that this app sent and that its agent's timeline does not show yet. */
export interface MessageSubmission {
  readonly clientMessageId: string;
  /** "accepted" once the daemon has taken it. */
  readonly status?: "sending" | "accepted";
}

type Submissions = readonly MessageSubmission[];

export function beginMessageSubmission(submissions: Submissions, { clientMessageId }: MessageSubmission): Submissions {
  return [...submissions, { clientMessageId, status: "sending" }];
}

export function acceptMessageSubmission(submissions: Submissions, clientMessageId: string): Submissions {
  const index = submissions.findIndex((it) => it.clientMessageId === clientMessageId && it.status !== "accepted");
  return index === -1 ? submissions : submissions.with(index, { clientMessageId, status: "accepted" });
}

export type RejectionOutcome =
  /** Nothing to do: it is long in the timeline, or was never begun. */
  | "unknown"
  /** It did not arrive: its message is taken back. */
  | "rejected"
  /** The daemon had taken it before the failure: its message stays. */
  | "accepted";

export function rejectMessageSubmission(
  submissions: Submissions,
  clientMessageId: string,
): { outcome: RejectionOutcome; submissions: Submissions } {
  const rejected = submissions.find((submission) => submission.clientMessageId === clientMessageId);
  if (!rejected) return { outcome: "unknown", submissions };
  const outcome = rejected.status === "accepted" ? "accepted" : "rejected";
  return { outcome, submissions: submissions.filter((submission) => submission !== rejected) };
}

/** Ends those that the daemon's timeline shows by now. */
export function observeMessageSubmissionCanonical(
  submissions: Submissions,
  acknowledgedClientMessageIds: Iterable<string>,
): Submissions {
  if (submissions.length === 0) return submissions;
  const acknowledged = new Set(acknowledgedClientMessageIds);
  const rest = submissions.filter(({ clientMessageId }) => !acknowledged.has(clientMessageId));
  return rest.length === submissions.length ? submissions : rest;
}

const none: Submissions = [];

export function getActiveMessageSubmissions(submissions: Submissions | undefined): Submissions {
  return submissions ?? none;
}

export function getSendingClientMessageIds(submissions: Submissions | undefined): string[] {
  return (submissions ?? none).filter(({ status }) => status !== "accepted").map((it) => it.clientMessageId);
}
