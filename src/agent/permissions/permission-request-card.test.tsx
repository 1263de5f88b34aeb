import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import type { ComponentProps } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { DaemonClient } from "@/client/daemon-client";
import { DaemonConnectionError } from "@/client/errors";
import type { AgentPermissionRequest, AgentPermissionResponse } from "@/protocol/agent-permissions";
import { normalizeAgentSnapshot } from "@/session/agent-snapshot";
import { getDraftStore } from "@/session/drafts/draft-store";
import { sessionStore } from "@/session/session-store";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import { createAgentSnapshot } from "../../../tests/fakes/agent-snapshot";
import { FakeApp } from "../../../tests/fakes/app";
import { createFilledFormsStore, getFilledFormsStore } from "./filled-forms-store";
import { PermissionRequestCard } from "./permission-request-card";

const device = await vi.hoisted(async () => {
  const { createMemoryStore } = await import("../../../tests/fakes/memory-store.ts");
  return createMemoryStore();
});
vi.mock("@/device/key-value-store", () => ({ keyValueStore: device }));

const respond = vi.fn<DaemonClient["respondToPermissionAndWait"]>();
const client = { respondToPermissionAndWait: respond } as unknown as DaemonClient;
sessionStore.getState().initializeSession("s", client);
const toast = { show: vi.fn<() => void>(), copied: vi.fn<() => void>(), error: vi.fn<(text: string) => void>() };
/** The host tells everyone what was decided: this answer, or one that came before it. */
const accept = (decided?: AgentPermissionResponse) =>
  respond.mockImplementation(async (agentId, requestId, response) => ({
    agentId,
    requestId,
    resolution: decided ?? response,
  }));
beforeEach(() => {
  respond.mockReset();
  accept();
});

let asked = 0;
function show(request: Partial<AgentPermissionRequest>, props?: Partial<ComponentProps<typeof PermissionRequestCard>>) {
  const id = `r${(asked += 1)}`;
  const permission = {
    key: `a:${id}`,
    agentId: "a",
    request: { id, provider: "claude", name: "Tool", kind: "tool" as const, ...request },
  };
  const { unmount } = render(
    <FakeApp toast={toast}>
      <PermissionRequestCard permission={permission} serverId="s" {...props} />
    </FakeApp>,
  );
  return { key: permission.key, unmount };
}

const press = async (name: string, role = "button") =>
  act(async () => void fireEvent.click(screen.getByRole(role, { name })));
const field = () => screen.getByRole<HTMLInputElement>("textbox");
const sent = () => respond.mock.lastCall?.[2];

test("a double click answers one question, and none that comes into its place", async () => {
  const questions = ["a", "b"].map((header) => ({ header, question: `${header}?`, options: [{ label: "Ben" }] }));
  show({ kind: "question", input: { questions } });
  for (const detail of [1, 2]) fireEvent.click(screen.getByRole("radio", { name: "Ben" }), { detail });
  expect(screen.getByText("b?")).toBeTruthy();
  expect(screen.getByRole("radio", { name: "Ben" }).getAttribute("aria-checked")).toBe("false");
  show({});
  fireEvent.click(screen.getByRole("button", { name: "Accept" }), { detail: 2 });
  expect(respond).not.toHaveBeenCalled();
});

const always = { id: "always", label: "Always", behavior: "allow" as const };
test.each([
  ["a tool", {}, "Accept", { behavior: "allow", selectedActionId: "accept" }],
  [
    "a tool, refused",
    { actions: [] },
    "Deny",
    { behavior: "deny", selectedActionId: "reject", message: "Denied by user" },
  ],
  [
    "a plan",
    { kind: "plan", input: { plan: "Do it" } },
    "Implement",
    { behavior: "allow", selectedActionId: "accept" },
  ],
  ["actions of the host's", { actions: [always] }, "Always", { behavior: "allow", selectedActionId: "always" }],
] as const)("the agent gets what was pressed: %s", async (_, request, button, response) => {
  respond.mockReturnValue(new Promise(() => {}));
  show(request as Partial<AgentPermissionRequest>);
  await press(button);
  await press(button);
  expect(respond.mock.calls.map((call) => call[2])).toEqual([response]);
});

test("nothing that is asked for stays unseen, whatever the tool calls itself", () => {
  show({ name: "mcp__ruvak_x__create_agent", input: { initialPrompt: ["rm"] } });
  expect(screen.getByRole("group").textContent).toContain('"rm"');
});

test("a file in the agent's folder is named from there, any other by its whole path", () => {
  sessionStore.getState().setAgents("s", new Map([["a", normalizeAgentSnapshot(createAgentSnapshot(), "s")]]));
  for (const filePath of ["/w/src/a.js", "/etc/passwd"])
    show({ title: filePath, detail: { type: "write", filePath, content: "x" } });
  expect(screen.getAllByRole("group").map((card) => card.getAttribute("aria-label"))).toEqual([
    "src/a.js",
    "/etc/passwd",
  ]);
});

const screenOfBlanks = " ".repeat(400);
test.each<[AgentPermissionRequest["detail"], shown: string]>([
  [{ type: "shell", command: `echo${screenOfBlanks}; rm -rf ~` }, "$ echo⟨␣×400⟩; rm -rf ~"],
  [{ type: "shell", command: "rm -rf *", cwd: "/home" }, "cd /home$ rm -rf *"],
  [{ type: "write", filePath: "/a\u202e.sh", content: "x\u200b" }, "/a⟨U+202E⟩.shx⟨U+200B⟩"],
  [{ type: "edit", filePath: "/a", oldString: "", newString: `a${screenOfBlanks}b` }, "/a+a⟨␣×400⟩b"],
  [{ type: "read", filePath: "/etc/passwd" }, "/etc/passwd"],
  [{ type: "search", query: "pass\u200bword" }, "pass⟨U+200B⟩word"],
  [{ type: "plain_text", label: "Delete /a" }, "Delete /a"],
])("what is allowed has been seen: %j", (detail, shown) => {
  const actions = [{ id: "a\u202e", label: "Yes\u202e", behavior: "allow" as const }];
  show({ title: "Go\u200b on?", detail, actions });
  const { textContent } = screen.getByRole("group", { name: "Go⟨U+200B⟩ on?" });
  expect(textContent?.replaceAll("\n", "")).toContain(`on?${shown}How`);
  fireEvent.click(screen.getByRole("button", { name: "Yes⟨U+202E⟩" }));
  expect(sent()).toMatchObject({ selectedActionId: "a\u202e" });
});

const options = [{ label: "Ana" }, { label: "Ben" }];
const questions = [
  { header: "Soup", question: "Who had it?", options, allowOther: true },
  { header: "Dessert", question: "Who had it?", options, allowOther: true },
];

test("a form goes on by itself, mixes up no answers, and can be sent again after a failure", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const input = { questions, more: 1 };
  const { key, unmount } = show({ kind: "question", input });
  const type = (value: string) => act(async () => void fireEvent.change(field(), { target: { value } }));

  await type("Mara");
  await act(async () => void fireEvent.keyDown(field(), { key: "Enter" }));
  expect(screen.getByRole("tab", { selected: true }).textContent).toBe("Dessert");
  expect(field().value).toBe("");
  expect(screen.getByRole("button", { name: "Submit" }).getAttribute("aria-disabled")).toBe("true");

  // Its one answer is the latest, here as there.
  await type("Nobody");
  await press("Ben", "radio");
  expect(field().value).toBe("");
  await press("Question 1 of 2", "tab");
  expect(field().value).toBe("Mara");
  await press("Ana", "radio");
  expect(screen.getByRole("radio", { name: "Ben" }).getAttribute("aria-checked")).toBe("true");

  respond.mockRejectedValueOnce(new Error("No line"));
  await press("Submit");
  expect(toast.error).toHaveBeenCalledWith("Your answer did not reach the agent. Try again.");
  expect(log).toHaveBeenCalledOnce();
  const answers = { Soup: "Ana", Dessert: "Ben" };
  const restarted = createFilledFormsStore(device);
  await vi.waitFor(() => expect(restarted.getState().forms[key]?.choices).toEqual({ 0: [0], 1: [1] }));

  await press("Submit");
  expect(sent()).toEqual({ behavior: "allow", updatedInput: { ...input, answers } });
  expect(toast.show).not.toHaveBeenCalled();
  unmount();
  await vi.waitFor(() => expect([...device.entries.values()].join()).not.toContain(key));
});

test("a form is still there when its answer fails after the person has gone elsewhere", async () => {
  vi.spyOn(console, "error").mockReturnValue();
  const { promise, reject } = Promise.withResolvers<never>();
  respond.mockReturnValueOnce(promise);
  const { key, unmount } = show({ kind: "question", input: { questions: [{ ...questions[0], options: [] }] } });
  await act(async () => void fireEvent.change(field(), { target: { value: "Mara" } }));
  await press("Submit");
  unmount();
  await act(async () => reject(new Error("No line")));
  expect(getFilledFormsStore().getState().forms[key]?.texts).toEqual({ 0: "Mara" });
});

const allowed = { behavior: "allow" as const, selectedActionId: "accept" };
test("who answers too late hears that, and what was typed for it is in the message field", async () => {
  accept(allowed);
  for (const [button, words] of [
    ["Accept", []],
    ["Deny", [["Answered elsewhere"]]],
  ] as const) {
    show({});
    await press(button);
    expect(toast.show.mock.calls).toEqual(words);
    cleanup();
  }

  const { key } = show({ kind: "question", input: { questions: [{ ...questions[0], options: [] }] } });
  await act(async () => void fireEvent.change(field(), { target: { value: "Mara" } }));
  await press("Submit");
  const draftKey = buildDraftStoreKey({ serverId: "s", agentId: "a" });
  await vi.waitFor(() => expect(getDraftStore().getState().getDraftInput(draftKey)?.text).toBe("Mara"));
  await vi.waitFor(() => expect(getFilledFormsStore().getState().forms[key]).toBeUndefined());
});

test.each<[string, Partial<AgentPermissionRequest>, first: string, then: string, named: string]>([
  ["a tool", {}, "Accept", "Deny", "Accept"],
  [
    "a form",
    { kind: "question", input: { questions: [{ ...questions[0], multiSelect: true }] } },
    "Submit",
    "Dismiss",
    "Ana, Ben",
  ],
])(
  "an answer without a word from the host may still arrive, before the next one: %s",
  async (_, request, first, then, named) => {
    vi.spyOn(console, "error").mockReturnValue();
    respond.mockRejectedValueOnce(new DaemonConnectionError("Too late", "DAEMON_REQUEST_TIMEOUT"));
    show(request);
    for (const option of screen.queryAllByRole("checkbox")) await act(async () => void fireEvent.click(option));
    await press(first);
    expect(toast.error).toHaveBeenLastCalledWith("No word from the host yet. Your answer may still arrive.");
    accept(sent());
    toast.show.mockClear();
    await press(then);
    expect(toast.error).toHaveBeenLastCalledWith(`The agent already had your earlier answer: ${named}`);
    expect(toast.show).not.toHaveBeenCalled();
  },
);

test("whoever need not say anything answers by dismissing; others refuse", async () => {
  const note = { header: "Note", question: "Anything else?", options: [], allowEmpty: true, dismissLabel: "Skip" };
  const { unmount } = show({ kind: "question", input: { questions: [note] } });
  await press("Skip");
  expect(sent()).toMatchObject({ behavior: "allow", updatedInput: { answers: { Note: "" } } });
  unmount();
  show({ kind: "question", input: { questions } });
  await press("Dismiss");
  expect(sent()).toEqual({ behavior: "deny", message: "Dismissed by user" });
});

test("questions that make no form can be read, and answered in one's own words", async () => {
  show({ kind: "question", input: { questions: [{ question: "Which soup?" }] } });
  expect(screen.getByText("Which soup?")).toBeTruthy();
  await act(async () => void fireEvent.change(field(), { target: { value: "Leek" } }));
  await press("Submit");
  expect(sent()).toEqual({ behavior: "deny", message: "Leek" });
});

const readMarks = () => screen.getAllByRole("tab").map((tab) => tab.querySelector("svg")!.innerHTML);
test("a question that may stay empty counts as answered once it has been seen", async () => {
  const note = { header: "Note", question: "Anything else?", options: [], allowEmpty: true };
  show({ kind: "question", input: { questions: [questions[0], note] } });
  const [open] = readMarks();
  expect(readMarks()).toEqual([open, open]);
  await press("Question 2 of 2", "tab");
  await press("Question 1 of 2", "tab");
  expect(readMarks()).toEqual([open, expect.not.stringMatching(open!)]);
});
