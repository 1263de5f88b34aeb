import { expect, test } from "vitest";
import { createWorkspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import type { WorkspaceAttachment } from "@/session/composer-attachment";
import type { ReviewWorkspaceAttachment } from "@/session/reviews/build-review-attachment";
import { ShownReviews } from "./shown-reviews";

const scopeKey = "workspace";
const element: WorkspaceAttachment = {
  kind: "browser_element",
  attachment: { url: "u", selector: "a", tag: "a", text: "", outerHTML: "<a>", formatted: "<a>" },
};
const review = (reviewDraftKey: string, commentCount = 1): ReviewWorkspaceAttachment => ({
  kind: "review",
  attachment: { type: "review", mimeType: "application/ruvak-review", cwd: "/", mode: "uncommitted", comments: [] },
  reviewDraftKey,
  commentCount,
  drafts: [],
});

test("a review stands among other attachments, and goes with the last view that shows it", () => {
  const store = createWorkspaceAttachmentsStore();
  const reviews = new ShownReviews(store);
  const read = () => store.getState().attachmentsByScope.get(scopeKey);
  store.getState().addWorkspaceAttachment({ scopeKey, attachment: element });
  const hideFirst = reviews.show(scopeKey, review("a"));
  const hideOther = reviews.show(scopeKey, review("b"));
  const hideSecond = reviews.show(scopeKey, review("a", 2));
  expect(read()).toEqual([element, review("a", 2), review("b")]);
  hideFirst();
  hideFirst();
  expect(read()).toEqual([element, review("a", 2), review("b")]);
  hideSecond();
  hideOther();
  expect(read()).toEqual([element]);
});
