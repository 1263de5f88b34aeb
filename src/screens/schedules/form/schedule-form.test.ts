/*
 * Drives the form through its model, without drawing it, and checks both the state and the
 * requests built from it. Most tests follow one order: open the form, choose a project, hand over
 * the providers of the host, then read the state. The middle steps matter, because the model, mode
 * and thinking option are settled only when a snapshot arrives for the host and folder that are
 * chosen at that moment. The fixtures are shared and each test opens its own form.
 */
import { expect, test, vi } from "vitest";
import type { ProviderSnapshotEntry } from "@/protocol/provider-records";
import type { ScheduleCadence, ScheduleTarget } from "@/protocol/schedule-records";
import { openScheduleForm, type ScheduleFormModel } from "./schedule-form-model";
import type { EditedSchedule, ScheduleFormSnapshot } from "./schedule-form-state";
import { buildCreateInput, buildUpdateInput, parseMaxRuns, updateSelectionPreferences } from "./schedule-request";

const host = (serverId: string, supportsWorkspaceMultiplicity = true) => ({
  serverId,
  label: serverId,
  supportsWorkspaceMultiplicity,
});
/**
 * The folder depends on the name alone, so "s/one" and "old/one" both lie in "/one" and only the
 * host tells them apart.
 */
const project = (serverId: string, name: string, isGit = true) => ({
  optionId: `${serverId}/${name}`,
  serverId,
  serverName: serverId,
  projectViewKey: name,
  projectName: name,
  cwd: `/${name}`,
  isGit,
});
const projectTargets = [project("s", "one"), project("s", "two", false), project("old", "one")];
const option = (id: string) => ({ id, label: id });
/**
 * The defaults are deliberately not first in their lists: "ask" is the second mode and "small" the
 * second model. Taking the first entry would therefore give a different result from taking the
 * default. Provider "b" is still loading and has no models.
 */
const entries: ProviderSnapshotEntry[] = [
  {
    provider: "a",
    status: "ready",
    enabled: true,
    defaultModeId: "ask",
    modes: [option("plan"), option("ask")],
    models: [
      { provider: "a", id: "big", label: "Big", aliases: ["b"], thinkingOptions: [option("low"), option("high")] },
      { provider: "a", id: "small", label: "Small", isDefault: true },
    ],
  },
  { provider: "b", status: "loading", enabled: true },
];
/**
 * The model is remembered by its alias "b", and its thinking option is filed under that alias too.
 * The form has to arrive at "big" and "high" from this.
 */
const preferences = {
  provider: "a",
  isolation: "worktree" as const,
  providerPreferences: { a: { model: "b", thinkingByModel: { b: "high" } } },
};

/**
 * The defaults are merged key by key, so a test can replace one and keep the time zone and
 * preferences. Other parts of the snapshot are replaced whole.
 */
function open({ defaults, ...snapshot }: Partial<ScheduleFormSnapshot> = {}) {
  return openScheduleForm({
    mode: "create",
    hosts: [host("s")],
    ...snapshot,
    defaults: { projectTargets, preferences, timezone: "Europe/Berlin", ...defaults },
  });
}

/**
 * Reads the folder at the time of the call, so it has to come after the project is set; a snapshot
 * for another folder is ignored.
 */
const tell = (form: ScheduleFormModel, serverId: string) =>
  form.applyProviderSnapshot(serverId, { cwd: form.getState().workingDir, entries });

/**
 * The limit of 5 is there so that an emptied limit shows up as a change to null.
 */
function describeSchedule(target: ScheduleTarget, cadence: ScheduleCadence): EditedSchedule {
  const times = { createdAt: "", updatedAt: "", nextRunAt: null, lastRunAt: null, pausedAt: null, expiresAt: null };
  return { id: "1", name: "N", prompt: "P", cadence, target, status: "active", maxRuns: 5, ...times, serverId: "s" };
}

test("with one host and a remembered model, a project and a prompt make a schedule", () => {
  const form = open();
  const listener = vi.fn<() => void>();
  form.subscribe(listener);
  // The remembered "worktree" already shows, although no project is chosen, because the host's
  // providers aren't complete yet.
  expect(form.getState()).toMatchObject({ selectedServerId: "s", canSubmit: false, effectiveIsolation: "worktree" });
  form.setPrompt(" Look ");
  form.setProject("s/one");
  expect(listener).toHaveBeenCalledTimes(3);
  expect(form.getState().providerSnapshotRequest).toEqual({ serverId: "s", cwd: "/one" });
  // Neither another host's snapshot nor one for another folder may count. The listener stays at 3
  // calls through both and reaches 4 with the fitting one.
  tell(form, "other");
  form.applyProviderSnapshot("s", { cwd: "/two", entries });
  expect(form.getState().canSubmit).toBe(false);
  tell(form, "s");
  expect(listener).toHaveBeenCalledTimes(4);
  expect(form.getState()).toMatchObject({
    canSubmit: true,
    selectedModelDisplay: { label: "Big" },
    providerResolutionByServerId: { s: "complete" },
    providerSnapshotRequest: null,
  });
  // The round trip through JSON leaves what would really be sent: keys that are undefined, here
  // name, title and maxRuns, disappear.
  expect(JSON.parse(JSON.stringify(buildCreateInput(form.getState())))).toEqual({
    prompt: "Look",
    cadence: { type: "cron", expression: "0 * * * *", timezone: "Europe/Berlin" },
    target: {
      type: "new-agent",
      config: {
        provider: "a",
        cwd: "/one",
        model: "big",
        modeId: "ask",
        thinkingOptionId: "high",
        archiveOnFinish: true,
        isolation: "worktree",
      },
    },
  });
  // After closing, a setter neither changes the state nor calls the listener.
  form.close();
  form.setName("late");
  expect([listener.mock.calls.length, form.getState().name]).toEqual([4, ""]);
});

test("a letter changes nothing that other fields are drawn from", () => {
  const form = open();
  form.setProject("s/one");
  tell(form, "s");
  const before = form.getState();
  form.setPrompt("L");
  const after = form.getState();
  // Compared by identity, so an array or label that was rebuilt with equal content would fail here
  // as well. The prompt was all that was lacking, hence the change of canSubmit.
  const changed = (Object.keys(after) as (keyof typeof after)[]).filter((name) => after[name] !== before[name]);
  expect(changed.toSorted()).toEqual(["canSubmit", "prompt"]);
});

test("another project has its providers looked up anew, and forgets a choice that somebody made", () => {
  const form = open();
  form.setProject("s/one");
  tell(form, "s");
  form.setProject("s/two");
  expect(form.getState()).toMatchObject({ selectedProvider: null, disclosure: { showModeField: false } });
  tell(form, "s");
  // The second one is no repository.
  expect(form.getState()).toMatchObject({ selectedModel: "big", submitIsolation: "local" });
  // An empty id stands for the provider's default, "small", which has no thinking options, so that
  // choice is emptied too.
  form.setModel("a", "");
  expect(form.getState()).toMatchObject({ selectedModel: "small", selectedThinkingOptionId: "" });
  form.setModel("a", "big");
  // "low" differs from the remembered "high", so finding it again after the detour over "small"
  // proves that the form keeps the option for each model.
  form.setThinking("low");
  form.setModel("a", "small");
  form.setModel("a", "big");
  expect(form.getState().selectedThinkingOptionId).toBe("low");
  form.setProject("s/one");
  tell(form, "s");
  // Unlike after the first change of project, the snapshot brings no provider back, since a model
  // has been chosen by hand in between.
  expect(form.getState()).toMatchObject({ selectedProvider: null, selectedModel: "", canSubmit: false });
});

test("hosts that can't do all of it are asked for less", () => {
  const form = open({ hosts: [host("s"), host("old", false)] });
  expect(form.getState()).toMatchObject({ selectedServerId: null, disclosure: { showProjectField: false } });
  form.setHost("old");
  form.setProject("old/one");
  tell(form, "old");
  form.setPrompt("P");
  const { disclosure, submitIsolation, submitArchiveOnFinish, canSubmit } = form.getState();
  expect(disclosure).toMatchObject({
    showIsolationField: false,
    showArchiveOnFinishField: false,
    showModelField: true,
  });
  expect([submitIsolation, submitArchiveOnFinish, canSubmit]).toEqual([undefined, undefined, true]);
  // There is just one host here, which would be picked if null were treated like a missing
  // default.
  expect(open({ defaults: { projectTargets, serverId: null } }).getState().selectedServerId).toBeNull();
});

test("an edited schedule sends what was emptied as null, and a cadence only when it was changed", () => {
  const config = { provider: "a", cwd: "/home/me/elsewhere", model: "b", modeId: "plan" };
  const schedule = describeSchedule({ type: "new-agent", config }, { type: "every", everyMs: 90 * 60_000 });
  const form = open({ mode: "edit", schedule });
  tell(form, "s");
  expect(form.getState()).toMatchObject({
    cadence: { expression: "*/59 * * * *" },
    projectDisplay: { label: "~/elsewhere" },
    selectedModel: "big",
    canSubmit: true,
    isolation: "local",
  });
  form.setName(" ");
  form.setMaxRuns("abc");
  // There is no cadence, since it wasn't touched, although the form shows a converted one. The
  // blank name and the limit "abc" both become null. The stored config had no thinking option, and
  // "low" is filled in, not the remembered "high".
  expect(buildUpdateInput(form.getState(), schedule)).toEqual({
    id: "1",
    name: null,
    prompt: "P",
    maxRuns: null,
    newAgentConfig: {
      provider: "a",
      cwd: "/home/me/elsewhere",
      model: "big",
      modeId: "plan",
      thinkingOptionId: "low",
      archiveOnFinish: true,
    },
  });
  // Given without a time zone; the form adds the one it was opened with.
  form.setCadence({ type: "cron", expression: "5 * * * *" });
  const cadence = { type: "cron", expression: "5 * * * *", timezone: "Europe/Berlin" };
  expect(buildUpdateInput(form.getState(), schedule)).toMatchObject({ cadence });
});

// The last column is the isolation that the update carries. Undefined means that it is left out,
// which happens while both folder and isolation are as stored. Moving to "two" sends "local", and
// moving from "/one/app" to its project sends "worktree" even though the isolation itself is the
// same.
test.each<[string, string, (form: ScheduleFormModel) => void, "local" | "worktree" | undefined]>([
  ["the prompt, in a folder of a project", "/one/app", (form) => form.setPrompt("Q"), undefined],
  ["the prompt, in a project", "/one", (form) => form.setPrompt("Q"), undefined],
  ["the isolation", "/one", (form) => form.setIsolation("local"), "local"],
  ["the project, for one that is no repository", "/one", (form) => form.setProject("s/two"), "local"],
  ["the folder, for the project that it is in", "/one/app", (form) => form.setProject("s/one"), "worktree"],
])("runs in a worktree stay there after a change of %s", (_, cwd, change, isolation) => {
  const target = { type: "new-agent" as const, config: { provider: "a", cwd, isolation: "worktree" as const } };
  const schedule = describeSchedule(target, { type: "every", everyMs: 60_000 });
  const form = open({ mode: "edit", schedule });
  tell(form, "s");
  change(form);
  // Needed for the rows that choose a project: the new folder's providers have to be known before
  // its isolation is settled.
  tell(form, "s");
  expect(buildUpdateInput(form.getState(), schedule)?.newAgentConfig?.isolation).toBe(isolation);
});

test("of a heartbeat only the cadence can be changed", () => {
  const target = { type: "agent" as const, agentId: "x" };
  const schedule = describeSchedule(target, { type: "every", everyMs: 60_000 });
  const form = open({ mode: "edit", schedule });
  expect(form.getState()).toMatchObject({ targetKind: "agent", canSubmit: false });
  expect(Object.values(form.getState().disclosure)).not.toContain(true);
  form.setCadence({ type: "cron", expression: "5 * * * *", timezone: "UTC" });
  expect(form.getState().canSubmit).toBe(true);
  expect(buildUpdateInput(form.getState(), schedule)).toEqual({ id: "1", cadence: form.getState().cadence });
});

test("the choice is remembered for the next agent", () => {
  const form = open();
  form.setProject("s/one");
  tell(form, "s");
  form.setIsolation("local");
  // The thinking option is added under "big" beside the one under the alias "b", so merging keeps
  // older entries.
  expect(updateSelectionPreferences(preferences, form.getState())).toEqual({
    provider: "a",
    isolation: "local",
    providerPreferences: { a: { model: "big", mode: "ask", thinkingByModel: { b: "high", big: "high" } } },
  });
  // Leading digits count, so "12abc" gives 12 and "3.9" gives 3. Zero, negative numbers and text
  // without digits mean no limit.
  expect(["12abc", "3.9", "0", "-3", "abc", ""].map(parseMaxRuns)).toEqual([12, 3, null, null, null, null]);
});
