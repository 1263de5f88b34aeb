/*
 * Shows the box for the first message on the new-workspace screen and turns a submit into a
 * launch. A submit saves the form's preferences, awaits `prepare`, and then makes either an empty
 * workspace or one with a chat agent, all inside `launch.run`. The draft and any launch left in
 * doubt are found under the same `draftKey`, so coming back to the box also picks up what was
 * still being made. Two effects keep the change requests in the message in step with the chosen
 * repository and the ref picker.
 */
import { useEffect, useEffectEvent } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Composer } from "@/composer/composer";
import type { ComposerMessage } from "@/composer/composer-props";
import { FeatureValuesSchema } from "@/providers/form/form-preferences";
import { useAgentInputDraft } from "@/providers/form/use-agent-input-draft";
import { navigateToWorkspace } from "@/replica/opening-workspaces/go-to-workspace";
import { useWorkspaceDraftSubmissionStore } from "@/session/create-flow/use-draft-submission-store";
import { buildDraftWorkspaceAttachmentScopeKey } from "@/session/workspace-attachments/scope-key";
import { buildNewWorkspaceDraftKey } from "@/session/workspace-tabs/draft-keys";
import { runCreateChatAgent } from "./creation/create-chat-agent";
import { runCreateEmptyWorkspace } from "./creation/create-terminal-workspace";
import { launchesInDoubt, type LaunchInDoubt } from "./creation/launches";
import { buildFirstMessageComposer } from "./first-message-composer";
import type { LauncherProps } from "./launcher-props";
import { syncPickerPrAttachment, withoutPullRequests } from "./model/picker-selection";
import type { RefPickerItem } from "./model/starting-ref";
import { useIsHandedOver } from "./use-is-handed-over";
import type { useRefPicker } from "./use-ref-picker";

interface Props extends LauncherProps {
  /** Of an agent that goes on in a workspace of its own. */
  draftId: string | undefined;
  refs: ReturnType<typeof useRefPicker>;
  /** Another host or project was chosen: the change requests in the message are of the repository before. */
  isOfOtherRepository: boolean;
  /** The change requests of the repository before were taken out. */
  onRepositoryFollowed: () => void;
  /**
   * Passed on with the launch, where it decides the format in which attachments are submitted.
   */
  supportsForgeSearch: boolean;
}

/** Takes the first message to a new agent, and what it will run on. */
export function ChatLauncher(props: Props) {
  const { serverId, cwd, draftId, isOnScreen, launch, prepare, refs, isOfOtherRepository, supportsForgeSearch } = props;
  const { t } = useTranslation();
  const draftKey = buildNewWorkspaceDraftKey(draftId);
  const id = draftId?.trim() ?? "";
  const forkSetup = useWorkspaceDraftSubmissionStore(({ setupByDraftId }) => setupByDraftId.get(id) ?? null);
  const isHandedOver = useIsHandedOver(draftId, serverId);
  const setup = forkSetup?.setup;
  // `safeParse` does not throw: when the values don't fit the schema, `data` is undefined and the
  // spread below leaves `initialFeatureValues` out.
  const featureValues = FeatureValuesSchema.safeParse(setup?.featureValues).data;
  const draft = useAgentInputDraft({
    draftKey,
    composer: {
      initialServerId: serverId || null,
      ...(setup && {
        initialValues: {
          provider: setup.provider,
          ...(setup.modeId && { modeId: setup.modeId }),
          ...(setup.model && { model: setup.model }),
          ...(setup.thinkingOptionId && { thinkingOptionId: setup.thinkingOptionId }),
        },
      }),
      ...(featureValues && { initialFeatureValues: featureValues }),
      isVisible: true,
      lockedWorkingDir: cwd,
    },
  });
  const { composerState: form, setAttachments } = draft;

  // The message carries the change request that was chosen, and none of another repository.
  const drop = useEffectEvent(() => {
    // The function is passed as an updater, so it filters the attachments as they are at that
    // moment, not those of an earlier render.
    setAttachments(withoutPullRequests);
    props.onRepositoryFollowed();
  });
  // Depends on the flag alone. `useEffectEvent` lets `drop` read the latest props without listing
  // them, so a re-render with new callbacks does not strip the change requests again.
  useEffect(() => {
    if (isOfOtherRepository) drop();
  }, [isOfOtherRepository]);
  const { selectedItem } = refs;
  const carry = useEffectEvent((item: RefPickerItem) => {
    if (refs.isToBeCarried(item)) setAttachments((current) => syncPickerPrAttachment(current, item));
  });
  // Stands after the effect that drops change requests. If both fire after one render, those of
  // the old repository go first and the newly chosen one is added afterwards; the other way round
  // it would be removed again.
  useEffect(() => {
    if (selectedItem) carry(selectedItem);
  }, [selectedItem]);

  /** What is chosen now may be just what was missing. */
  const forgettingError =
    <Args extends unknown[]>(choose: (...args: Args) => void) =>
    (...args: Args) => {
      // The choice is made first, so if it throws, the error on display stays.
      choose(...args);
      launch.forgetError();
    };
  // The agent controls are taken out so that two of their handlers can be wrapped below. The rest
  // is spread onto the composer first, which lets the props written after it win.
  const { draftAgentControls, ...composer } = buildFirstMessageComposer({
    draftKey,
    draft,
    isPending: launch.isPending,
  });

  const submit = (message: ComposerMessage & { cwd: string }) =>
    launch.run(serverId, async (attempt) => {
      // Blank text counts as no text, but an attachment alone is a message: "  " with no
      // attachments makes an empty workspace, "  " with one image starts an agent.
      const isEmpty = message.text.trim() === "" && message.attachments.length === 0;
      await form.persistFormPreferences();
      // `attempt` comes last so that nothing in the prepared result can replace it. If saving or
      // preparing rejects, no creation has been asked for yet.
      const prepared = { ...(await prepare()), attempt };
      if (isEmpty) return runCreateEmptyWorkspace(prepared);
      const clearDraft = draft.clear;
      return runCreateChatAgent({ ...prepared, draftKey, message, form, forkSetup, supportsForgeSearch, clearDraft });
    });

  // What was being made when the app ended still stands in the box, and must not be sent twice.
  const inDoubt = useStore(launchesInDoubt, ({ byDraftKey }) => byDraftKey.get(draftKey));
  // Runs on the host that the launch was sent to, which need not be the one selected now.
  const followUp = useEffectEvent(({ serverId: host, follow, giveUp }: LaunchInDoubt) =>
    launch.run(host, async ({ signal, isStillOnScreen }) => {
      // Registered before the wait, so that an abort while `follow` is pending reaches `giveUp`.
      signal.addEventListener("abort", giveUp);
      const agent = await follow();
      // Asked after the wait, because the person may have left the screen meanwhile.
      if (agent === "elsewhere" || !agent.workspaceId || !isStillOnScreen()) return "background";
      const target = { kind: "agent" as const, agentId: agent.id };
      navigateToWorkspace({ serverId: host, workspaceId: agent.workspaceId, target });
      return "navigated";
    }),
  );
  useEffect(() => {
    if (inDoubt) void followUp(inDoubt);
  }, [inDoubt]);

  // Files of another host are hidden from the box but stay in the draft: with host "a" selected, a
  // file with `serverId` "b" is left out, while one without a `serverId` counts as belonging to
  // "a".
  return (
    <Composer
      {...composer}
      isPaneFocused={isOnScreen}
      // What was brought to another host is out of this one's reach. It is here again when that one is chosen.
      attachments={draft.attachments.filter((it) => it.kind !== "file" || (it.serverId ?? serverId) === serverId)}
      serverId={serverId}
      cwd={cwd}
      attachmentScopeKeys={id && !isHandedOver ? [buildDraftWorkspaceAttachmentScopeKey(id)] : []}
      onForgeChangeRequestDetected={() => refs.dispatch({ type: "pr-detected" })}
      onForgeChangeRequestAutoAttach={(item) =>
        refs.dispatch({ type: "pr-added", item: { kind: "github-pr", item }, place: refs.place })
      }
      waitForForgeAutoAttachOnSubmit
      onSubmitMessage={submit}
      onFocusInput={launch.onFocusInput}
      allowEmptySubmit
      submitIcon="return"
      submitButtonAccessibilityLabel={t("newWorkspace.create")}
      autoFocusKey={`chat:${draft.attachmentFocusRequestId}`}
      draftAgentControls={{
        ...draftAgentControls,
        onSelectProviderAndModel: forgettingError(draftAgentControls.onSelectProviderAndModel),
        onApplyAgentProfile: forgettingError(draftAgentControls.onApplyAgentProfile),
      }}
    />
  );
}
