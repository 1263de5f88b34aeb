/*
 * Plays one long sequence of changes on a store of its own, then checks the texts that name
 * scopes. The sequence leans on the order of its steps: each expectation starts from what the
 * earlier ones left in scopes "a" and "b".
 */
import { expect, test } from "vitest";
import type { WorkspaceAttachment } from "../composer-attachment.ts";
import { getAttachmentKey } from "./attachment-key.ts";
import { buildDraftWorkspaceAttachmentScopeKey, buildWorkspaceAttachmentScopeKey } from "./scope-key.ts";
import {
  collectWorkspaceAttachmentsForScopes,
  createWorkspaceAttachmentsStore,
} from "./workspace-attachments-store.ts";

const comment = (id: string, text = "Hi"): WorkspaceAttachment => ({
  kind: "forge.change_request_comment",
  id,
  title: "Comment",
  subtitle: "",
  text,
  url: "https://example.org",
});
const element: WorkspaceAttachment = {
  kind: "browser_element",
  attachment: { url: "u", selector: "a", tag: "a", text: "", outerHTML: "<a>", formatted: "<a>" },
};
const review: WorkspaceAttachment = {
  kind: "review",
  attachment: { type: "review", mimeType: "application/ruvak-review", cwd: "/", mode: "uncommitted", comments: [] },
  reviewDraftKey: "r",
  commentCount: 1,
  drafts: [],
};

// The actions are taken out of the state once and go on working, while data must be read anew
// through `getState()`.
test("what was sent goes from every place but for reviews, and what is added again comes last", () => {
  const { getState } = createWorkspaceAttachmentsStore();
  const { addWorkspaceAttachment, setWorkspaceAttachments, removeSentContextAttachments } = getState();
  const read = (...scopeKeys: string[]) =>
    collectWorkspaceAttachmentsForScopes({ attachmentsByScope: getState().attachmentsByScope, scopeKeys });

  const later = comment("1", "Later");
  // `later` has the id of the first comment, so that one goes and `later` is put behind comment 2.
  // The element has no id of its own, so it is held twice.
  for (const attachment of [comment("1"), comment("2"), later, element, element])
    addWorkspaceAttachment({ scopeKey: "a", attachment });
  expect(read("a")).toEqual([comment("2"), later, element, element]);
  setWorkspaceAttachments({ scopeKey: "b", attachments: [review, comment("2")] });
  // Only "b" holds anything, and a single list is handed out as it is. That is why `toBe` can ask
  // for the very same array.
  expect(read("b", " ", "c")).toBe(getState().attachmentsByScope.get("b"));

  const before = getState();
  // A copy with the same items counts as no change, and so does an empty list for a scope without
  // an entry.
  setWorkspaceAttachments({ scopeKey: "b", attachments: [...read("b")] });
  setWorkspaceAttachments({ scopeKey: "c", attachments: [] });
  expect(getState()).toBe(before);

  // Comment 2 is found by kind and id though its text differs. The element's key comes from its
  // contents, so both copies go. Scope "a" is then empty and loses its entry, and the review stays
  // in "b".
  removeSentContextAttachments([review, comment("2", "Changed since"), element, later]);
  expect([...getState().attachmentsByScope]).toEqual([["b", [review]]]);
  expect(getAttachmentKey(element)).not.toBe(getAttachmentKey(review));
});

// The colon inside "a:b" becomes %3A, so it can't be taken for one between parts. A blank
// workspace id falls back to the folder.
test.each([
  [{ serverId: "a:b", workspaceId: " w ", cwd: "/x" }, "workspace-attachments:server=a%3Ab:workspace=w"],
  [{ serverId: "s", workspaceId: " ", cwd: "/x//" }, "workspace-attachments:server=s:cwd=%2Fx"],
  [{ serverId: "s", cwd: " / " }, "workspace-attachments:server=s:cwd=%2F"],
])("%j has a scope of its own", (place, key) => expect(buildWorkspaceAttachmentScopeKey(place)).toBe(key));

test("without a draft there is no scope", () => {
  expect([" ", " d "].map(buildDraftWorkspaceAttachmentScopeKey)).toEqual(["", "workspace-attachments:draft=d"]);
});
