import { z } from "zod";
import { isHttpUrl } from "../../../../src/base/http-url.ts";

// What Gitea answers, as far as it is used here. Forgejo says the same in most cases, and leaves some of it out.

const text = z.string().nullish().catch(null);
const flag = z.boolean().nullish().catch(null);
const count = z.number().nullish().catch(null);
/** People open these, so that only the addresses of web pages are taken. */
const address = z.string().refine(isHttpUrl).nullish().catch(null);

export const UserSchema = z.object({ login: z.string(), html_url: address, avatar_url: address });

export const RepositorySchema = z.object({
  full_name: z.string(),
  default_branch: text,
  parent: z.object({ full_name: z.string() }).nullish().catch(null),
});

const BranchSchema = z.object({
  ref: z.string(),
  /** The branch's name, also when it is gone: `ref` is another then. */
  label: text,
  sha: text,
  repo: z.object({ full_name: z.string() }).nullish().catch(null),
});

const item = {
  number: z.number(),
  title: z.string(),
  body: text,
  html_url: z.string().refine(isHttpUrl),
  state: z.string(),
  labels: z.array(z.object({ name: z.string() })).catch([]),
  updated_at: text,
};

export const IssueSchema = z.object({
  ...item,
  /** There when the issue is a pull request. */
  pull_request: z.unknown().optional(),
});
export type Issue = z.infer<typeof IssueSchema>;

export const PullSchema = z.object({
  ...item,
  merged: flag,
  /** Missing in old versions. */
  draft: flag,
  mergeable: flag,
  base: BranchSchema,
  head: BranchSchema,
});
export type Pull = z.infer<typeof PullSchema>;

export const StatusSchema = z.object({
  context: z.string(),
  status: z.string().catch("pending"),
  target_url: text,
});
export type Status = z.infer<typeof StatusSchema>;

export const CombinedStatusSchema = z.object({
  state: text,
  total_count: count,
  statuses: z.array(StatusSchema).nullish().catch(null),
});
export type CombinedStatus = z.infer<typeof CombinedStatusSchema>;

export const ReferenceSchema = z.object({ ref: z.string(), object: z.object({ sha: z.string() }) });

const said = {
  id: z.number(),
  user: UserSchema.nullish().catch(null),
  body: z.string().catch(""),
  html_url: address,
};
export const CommentSchema = z.object({ ...said, created_at: z.string() });
export type Comment = z.infer<typeof CommentSchema>;

export const ReviewSchema = z.object({
  ...said,
  state: z.string(),
  submitted_at: text,
  dismissed: flag,
  comments_count: count,
});
export type Review = z.infer<typeof ReviewSchema>;

export const ReviewCommentSchema = CommentSchema.extend({
  path: z.string(),
  /** Lines, whatever the name says; 0 when the line is gone. */
  position: count,
  original_position: count,
  resolver: UserSchema.nullish().catch(null),
  pull_request_review_id: z.number(),
});
export type ReviewComment = z.infer<typeof ReviewCommentSchema>;
