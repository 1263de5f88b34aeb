/*
 * Sends two messages that overlap and checks, with the real store behind the hook, that each one's
 * attachment stays hidden until its own fate is known.
 */
import { act, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { workspaceAttachmentsStore } from "@/session/workspace-attachments/workspace-attachments-store";
import { useWorkspaceAttachmentsForScopes } from "@/session/workspace-attachments/use-workspace-attachments";
import { useWorkspaceAttachmentBinding } from "./use-workspace-attachment-binding";

function publish(tag: string): void {
  const attachment = { url: "/", selector: tag, tag, text: "", outerHTML: "", formatted: tag };
  const { attachmentsByScope, setWorkspaceAttachments } = workspaceAttachmentsStore.getState();
  // The store is given the whole list of a scope, so what is there already has to be passed along.
  const known = attachmentsByScope.get("s") ?? [];
  setWorkspaceAttachments({ scopeKey: "s", attachments: [...known, { kind: "browser_element", attachment }] });
}

test("what is on its way stays hidden when an earlier message has arrived", () => {
  const { result } = renderHook(() =>
    useWorkspaceAttachmentBinding({
      normalAttachments: [],
      workspaceAttachments: useWorkspaceAttachmentsForScopes(["s"]),
    }),
  );
  const count = () => result.current.selectedAttachments.length;
  const send = (tag: string) => {
    act(() => publish(tag));
    // Only what is visible is joined, so the second message carries "b" alone. The same array must
    // go to `completeSubmit`, which finds the message by identity.
    const outgoing = result.current.buildOutgoingAttachments([]);
    act(() => result.current.beginSubmit(outgoing));
    return (outcome: "submitted" | "failed") =>
      act(() => result.current.completeSubmit({ result: outcome, outgoingAttachments: outgoing }));
  };
  const settleFirst = send("a");
  const settleSecond = send("b");
  expect(count()).toBe(0);
  settleFirst("submitted");
  expect(count()).toBe(0);
  settleSecond("failed");
  // "a" has left the store. "b" failed, so it is still there and, with nothing under way, shown
  // again.
  expect(count()).toBe(1);
});
