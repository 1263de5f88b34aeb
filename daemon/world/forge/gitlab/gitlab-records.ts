/*
 * Checks and types the records that come from GitLab, so that the rest of the code can rely on
 * their shape. Small lenient fields are defined first and put together into the record schemas,
 * and each exported type is inferred from its schema, so the two can't drift apart. Requests build
 * on one another: a listed request is an issue with branches, and a full merge request is a listed
 * one with the details of merging.
 */
import { z } from "zod";
import { isHttpUrl } from "../../../../src/base/http-url.ts";

// What GitLab answers, as far as it is used here. Only what a record is nothing without has to be there: the words of
// newer versions, and what a person may not see, cost no more than the one field.

const number = z.number().nullish().catch(null);
/**
 * Turns a value of the wrong type into null instead of failing the record. Readers have to reckon
 * with null and undefined alike.
 */
const text = z.string().nullish().catch(null);
/** People open these, so that only the addresses of web pages are taken. */
const address = z.string().refine(isHttpUrl).nullish().catch(null);
const flag = z.boolean().nullish().catch(null);

export const UserSchema = z.object({ username: z.string(), web_url: address, avatar_url: address });

export const ProjectSchema = z.object({
  id: z.number(),
  path_with_namespace: z.string(),
  default_branch: text,
  merge_method: text,
  squash_option: text,
  forked_from_project: z.object({ id: z.number(), path_with_namespace: z.string() }).nullish().catch(null),
});
export type GitLabProject = z.infer<typeof ProjectSchema>;

/**
 * Without a numeric id the pipeline fails, and head_pipeline then becomes null. A bad status
 * becomes an empty one, which describe-request.ts shows as "pending".
 */
export const PipelineSchema = z.object({
  id: z.number(),
  project_id: number,
  status: z.string().catch(""),
  web_url: address,
  ref: text,
  sha: text,
});
export type Pipeline = z.infer<typeof PipelineSchema>;

/**
 * Unlike the lenient address, the web address here is required: a record whose address is not that
 * of a web page is refused. Listed and full merge requests inherit this rule.
 */
export const IssueSchema = z.object({
  iid: z.number(),
  title: z.string(),
  description: text,
  web_url: z.string().refine(isHttpUrl),
  state: z.string(),
  labels: z.array(z.string()).catch([]),
  updated_at: text,
});
export type Issue = z.infer<typeof IssueSchema>;

export const ListedRequestSchema = IssueSchema.extend({
  draft: flag,
  source_branch: z.string(),
  target_branch: z.string(),
  /** Null when the fork is gone. */
  source_project_id: number,
  target_project_id: z.number(),
  sha: text,
  created_at: z.string(),
});
export type ListedRequest = z.infer<typeof ListedRequestSchema>;

export const MergeRequestSchema = ListedRequestSchema.extend({
  squash: flag,
  merge_when_pipeline_succeeds: flag,
  merge_status: text,
  detailed_merge_status: text,
  merge_error: text,
  has_conflicts: flag,
  blocking_discussions_resolved: flag,
  rebase_in_progress: flag,
  diff_refs: z.object({ head_sha: text }).nullish().catch(null),
  head_pipeline: PipelineSchema.nullish().catch(null),
  user: z.object({ can_merge: flag }).nullish().catch(null),
});
export type MergeRequest = z.infer<typeof MergeRequestSchema>;

/**
 * The entries stay unknown, so an odd one among them can't spoil the list.
 */
export const ApprovalsSchema = z.object({
  approvals_required: number,
  approved_by: z.array(z.unknown()).nullish().catch(null),
});

export const JobSchema = z.object({
  id: z.number(),
  name: z.string(),
  stage: z.string(),
  status: z.string(),
  web_url: address,
  allow_failure: flag,
  duration: number,
});
export type Job = z.infer<typeof JobSchema>;

const PositionSchema = z.object({
  head_sha: text,
  new_path: text,
  old_path: text,
  new_line: number,
  old_line: number,
  line_range: z
    .object({ start: z.object({ new_line: number, old_line: number }).nullish().catch(null) })
    .nullish()
    .catch(null),
});

/**
 * The times stay strings here. describe-discussions.ts compares them as they are to tell which
 * note is later, and parses them to sort.
 */
const NoteSchema = z.object({
  id: z.number(),
  body: z.string(),
  author: UserSchema.nullish().catch(null),
  created_at: z.string(),
  system: flag,
  resolved: flag,
  position: PositionSchema.nullish().catch(null),
});
export type Note = z.infer<typeof NoteSchema>;

/**
 * One malformed note empties the whole list of its discussion, since the fallback stands on the
 * array and not on its entries.
 */
export const DiscussionSchema = z.object({
  id: z.string(),
  individual_note: flag,
  notes: z.array(NoteSchema).catch([]),
});
export type Discussion = z.infer<typeof DiscussionSchema>;
