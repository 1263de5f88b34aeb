/*
 * Checks that `TerminalLauncher` empties its prompt after a launch that ended in the background.
 * Composer is replaced by a mock that draws nothing and records its props, so the test submits by
 * calling the recorded `onSubmitMessage` and reads the result from the props of the latest render.
 */
import { act, render } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import "@/i18n/i18n";
import { Composer } from "@/composer/composer";
import type { ComposerProps } from "@/composer/composer-props";
import type { LaunchAttempt } from "./creation/launches";
import type { LauncherProps } from "./launcher-props";
import { createTerminalPrompt, TerminalLauncher } from "./terminal-launcher";

vi.mock("@/composer/composer", () => ({ Composer: vi.fn<(props: ComposerProps) => null>(() => null) }));
vi.mock("./creation/create-terminal-workspace", () => ({ runCreateTerminalWorkspace: async () => "background" }));

const getProps = () => vi.mocked(Composer).mock.lastCall![0];

test("a command that has run while the person was elsewhere does not wait in the field to be run again", async () => {
  const prompt = createTerminalPrompt();
  const launch = {
    isPending: false,
    // Calls `begin` at once, so the launcher's own callback runs and gets the mocked "background"
    // outcome.
    run: async (_: string, begin: (attempt: LaunchAttempt) => Promise<unknown>) => begin({} as never),
  } as unknown as LauncherProps["launch"];
  const target = { kind: "terminal", profileId: "blank" } as const;
  const place = { serverId: "s", cwd: "/", isOnScreen: false, prepare: async () => ({}) as never };
  render(<TerminalLauncher {...place} launch={launch} prompt={prompt} target={target} profiles={[]} />);
  // Kept from before the launch, so that its key can be compared with the later one.
  const { textReplacement, onSubmitMessage } = getProps();
  prompt.set("make release");
  await act(async () => onSubmitMessage!({} as never));
  expect([prompt.getSnapshot(), getProps().textReplacement.text]).toEqual(["", ""]);
  // The text was already empty at the first render; only a new key tells this replacement from
  // that one.
  expect(getProps().textReplacement.key).not.toBe(textReplacement.key);
});
