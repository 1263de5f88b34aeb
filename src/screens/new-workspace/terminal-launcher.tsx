import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Listeners } from "@/base/listeners";
import { Composer } from "@/composer/composer";
import type { TerminalProfile } from "@/protocol/terminal-records";
import { runCreateTerminalWorkspace } from "./creation/create-terminal-workspace";
import type { LauncherProps } from "./launcher-props";
import { describeFixedCommand, launchKey, resolveLaunchProfile, type LaunchTarget } from "./model/launch-target";

interface Props extends LauncherProps {
  /** What was typed for a terminal, also before a look at the chat. */
  prompt: TerminalPrompt;
  target: LaunchTarget;
  profiles: readonly TerminalProfile[];
}

export type TerminalPrompt = ReturnType<typeof createTerminalPrompt>;

/** A text that is not stored. */
export function createTerminalPrompt() {
  const listeners = new Listeners();
  let text = "";
  return {
    getSnapshot: () => text,
    subscribe: (listener: () => void) => listeners.add(listener),
    set: (next: string) => {
      text = next;
      listeners.call();
    },
  };
}

const nothing = () => {};

/** Takes what a terminal is told first, or shows the command that it will run. */
export function TerminalLauncher(props: Props) {
  const { serverId, cwd, isOnScreen, launch, prepare, prompt, target, profiles } = props;
  const { t } = useTranslation();
  const profile = resolveLaunchProfile(target, profiles);
  const command = describeFixedCommand(profile);
  const targetKey = launchKey(target);
  const [doneCount, setDoneCount] = useState(0);
  // Each target has its own text to show; what was typed is kept for those that take it.
  const key = `${targetKey} ${doneCount}`;
  const [shown, setShown] = useState({ key, text: command ?? "" });
  if (shown.key !== key) setShown({ key, text: command ?? prompt.getSnapshot() });

  const submit = () =>
    launch.run(serverId, async (attempt) => {
      const typed = prompt.getSnapshot();
      const outcome = await runCreateTerminalWorkspace({ ...(await prepare()), attempt, profile, prompt: typed });
      // The person went elsewhere while the workspace was made. If the text were still here when they come back, they
      // would take it for something that is still to be run.
      if (outcome === "background" && command === null && prompt.getSnapshot() === typed) {
        prompt.set("");
        setDoneCount((count) => count + 1);
      }
      return outcome;
    });
  const placeholder = profile
    ? t("newWorkspace.launch.promptPlaceholder", { name: profile.name })
    : t("newWorkspace.launch.commandPlaceholder");
  return (
    <Composer
      serverId={serverId}
      agentId="new-workspace:terminal"
      cwd={cwd}
      isPaneFocused={isOnScreen}
      inputMode="terminal"
      textSource={command === null ? prompt : { getSnapshot: () => command, subscribe: () => nothing }}
      onChangeText={command === null ? prompt.set : nothing}
      textReplacement={shown}
      readOnly={command !== null}
      placeholder={command === null ? placeholder : ""}
      attachments={[]}
      onChangeAttachments={nothing}
      clearDraft={nothing}
      onReturnUnsent={async () => {}}
      onSubmitMessage={submit}
      onFocusInput={launch.onFocusInput}
      allowEmptySubmit
      isSubmitLoading={launch.isPending}
      submitBehavior="preserve-and-lock"
      blurOnSubmit
      submitIcon="return"
      submitLabel={command === null ? undefined : t("newWorkspace.launch.submit")}
      submitButtonAccessibilityLabel={t("newWorkspace.launch.submit")}
      autoFocus={command === null}
      autoFocusKey={targetKey}
    />
  );
}
