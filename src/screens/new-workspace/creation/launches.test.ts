/*
 * Checks when a slot may take over the id of the draft in the route: only while that draft has a
 * setup and its slot is not spent, and only for a screen's first target. The steps share the
 * module's slots and the submission store, so their order matters.
 */
import { expect, test } from "vitest";
import { workspaceDraftSubmissions } from "@/session/create-flow/draft-submission-store";
import { createWorkspaceSlots } from "./launches";

const setup = { provider: "codex", cwd: "/a", modeId: null, model: null, thinkingOptionId: null, featureValues: {} };
const launch = (draftId?: string) => createWorkspaceSlots(draftId)("host", "project");

test("a draft's own id asks for its first workspace, and for no other", () => {
  const { setDraftSetup, clearDraftSetup } = workspaceDraftSubmissions.getState();
  expect(launch().draftId).toMatch(/^draft_./);
  expect(launch("unheard-of").draftId).not.toBe("unheard-of");

  setDraftSetup({ draftId: "fork", setup });
  const slotFor = createWorkspaceSlots(" fork ");
  const slot = slotFor("host", "project");
  expect(slot.draftId).toBe("fork");
  expect(slotFor("host", "project")).toBe(slot);
  expect(slotFor("host", "other").draftId).not.toBe("fork");
  // A new screen starts with no slots of its own, and the draft's slot is still "open".
  expect(launch("fork").draftId).toBe("fork");

  // Back to the same address, after a terminal was made from it, and after its agent was.
  launch("fork").state = { name: "spent" };
  // The setup is still stored here; the spent slot alone rules the id out.
  expect(launch("fork").draftId).not.toBe("fork");
  setDraftSetup({ draftId: "other-fork", setup });
  clearDraftSetup({ draftId: "other-fork" });
  expect(launch("other-fork").draftId).not.toBe("other-fork");
});
