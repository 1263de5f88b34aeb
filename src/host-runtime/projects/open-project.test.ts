/*
 * Drives the open and clone functions with a real client on a fake line, and mocks in place of the
 * two stores. A test sets the host's answer first, makes the call, then looks at the result, at
 * what was sent and at what reached the stores. Client, line and mocks are shared by all tests, so
 * they are cleared before each one.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { createProject } from "../../../tests/fakes/workspace-descriptors";
import { createConnectedClient } from "../../../tests/fakes/daemon-line";
import { cloneGithubProjectDirectly, getOpenProjectFailureReason, openProjectDirectly } from "./open-project";

const stores = {
  upsertProject: vi.fn<(serverId: string, project: object) => void>(),
  setHasHydratedWorkspaces: vi.fn<(serverId: string, has: boolean) => void>(),
};
const { client, line } = createConnectedClient();
/**
 * The spaces around id and path are there on purpose: the tests expect "s" and "/p" in the stores
 * and on the line.
 */
const host = { ...stores, serverId: " s ", client, isConnected: true, canAddProject: true, projectPath: " /p " };
/**
 * Takes three fields off the full descriptor to get the project as the host sends it. The stores
 * are expected to receive the full one again, with those fields filled in by normalizing.
 */
const { projectKey: _, projectCustomName: __, projectCustomIconRevision: ___, ...project } = createProject();

beforeEach(() => {
  vi.clearAllMocks();
  // Emptied in place, so that the line goes on with the same array.
  line.frames.length = 0;
});

test("a project that the host has added is there at once", async () => {
  line.answer("project.add.response", { project, error: null, errorCode: null });
  expect(await openProjectDirectly(host)).toEqual({ ok: true, project });
  expect(line.sent()).toMatchObject([{ type: "project.add.request", cwd: "/p" }]);
  expect(stores.upsertProject).toHaveBeenCalledWith("s", createProject());
  expect(stores.setHasHydratedWorkspaces).toHaveBeenCalledWith("s", true);
});

test("what the host refuses changes nothing, and says what went wrong", async () => {
  // The answer carries a project as well as an error: the error decides, and the project is not
  // registered.
  line.answer("project.add.response", { project, error: "No such folder", errorCode: "directory_not_found" });
  const refused = await openProjectDirectly(host);
  expect(refused).toEqual({ ok: false, error: "No such folder", errorCode: "directory_not_found" });
  expect(getOpenProjectFailureReason(refused)).toBe("directory_not_found");
  // Neither project nor error is a failure too. With no error code to pass on, the reason becomes
  // `open_failed`.
  line.answer("project.add.response", { project: null, error: null, errorCode: null });
  expect(getOpenProjectFailureReason(await openProjectDirectly(host))).toBe("open_failed");
  expect(stores.upsertProject).not.toHaveBeenCalled();
});

test.each([
  [{ isConnected: false }, null],
  [{ client: null }, null],
  [{ projectPath: " " }, null],
  [{ canAddProject: false }, "Update the host to add projects without creating a workspace."],
])("nothing is sent with %j", async (fields, error) => {
  // A host that is away or a blank path gives a null error, leaving nothing to show; just the
  // missing ability has a text. The checks run before the request, so the line stays empty.
  expect(await openProjectDirectly({ ...host, ...fields })).toEqual({ ok: false, error, errorCode: null });
  expect(line.sent()).toEqual([]);
});

test("a repository is cloned by hosts of any age", async () => {
  const answer = { repo: "o/r", checkoutPath: "/p/r", project, error: null };
  line.answer("project.github.clone.response", answer);
  // `canAddProject` is false here and has no effect, because cloning does not look at it.
  const clone = { ...host, canAddProject: false, repo: " o/r ", targetDirectory: " /p " };
  expect(await cloneGithubProjectDirectly(clone)).toEqual({ ok: true, project });
  // The whole request is compared, so a clone protocol that nobody chose would fail the test if it
  // were sent.
  expect(line.sent()[0]).toEqual({
    type: "project.github.clone.request",
    requestId: expect.any(String),
    repo: "o/r",
    targetDirectory: "/p",
  });
});
