import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Composer } from "@/composer/composer";
import { isWeb } from "@/device/platform";
import { usePaneContext, usePaneFocus, usePaneTarget } from "@/panels/panes/pane-context";
import { useAgentControlCommandCenterActions } from "@/providers/controls/use-agent-control-command-center-actions";
import { FeatureValuesSchema } from "@/providers/form/form-preferences";
import { useAgentInputDraft, type DraftComposerState } from "@/providers/form/use-agent-input-draft";
import { useWorkspaceDirectory } from "@/replica/workspace/use-workspaces";
import type { StreamItem } from "@/session/timeline/stream-item";
import { resolveTurnPresentation, TURN_LIVENESS_IDLE } from "@/session/timeline/turn-liveness";
import { buildDraftStoreKey } from "@/session/workspace-tabs/draft-keys";
import type { WorkspaceDraftTabSetup } from "@/session/workspace-tabs/workspace-tab-target";
import { Alert } from "@/ui/controls/alert";
import { ScrollView } from "@/ui/scroll-view";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { ChatSurface } from "../chat/chat-surface";
import { ComposerArea } from "../chat/composer-area";
import { useChatComposer } from "../chat/use-chat-composer";
import { streamColumn } from "../stream/layout/stream-column";
import { AgentStreamView } from "../stream/view/agent-stream-view";
import { ComposerImportPill } from "./composer-import-pill";
import { useDraftAgentCreateFlow } from "./use-draft-agent-create-flow";

const noPermissions = new Map<string, never>();
/** Shown as work from the start, though the agent does not exist yet. */
const beginning = resolveTurnPresentation(TURN_LIVENESS_IDLE, true);

function readInitialValues({ provider, modeId, model, thinkingOptionId }: WorkspaceDraftTabSetup) {
  return {
    provider,
    ...(modeId && { modeId }),
    ...(model && { model }),
    ...(thinkingOptionId && { thinkingOptionId }),
  };
}

/** Where an agent begins: its first message, and what it will run on. Once sent, it looks like the agent's own tab. */
export function WorkspaceDraftAgentTab() {
  const { serverId, workspaceId, tabId, openFileInWorkspace, openImportSheet } = usePaneContext();
  const { draftId, setup } = usePaneTarget("draft");
  const { isInteractive } = usePaneFocus();

  const directory = useWorkspaceDirectory(serverId, workspaceId);
  const cwd = setup?.cwd ?? directory ?? "";
  const draftKey = buildDraftStoreKey({ serverId, draftId, agentId: tabId });
  const initialFeatureValues = setup && FeatureValuesSchema.safeParse(setup.featureValues).data;
  const draft = useAgentInputDraft({
    draftKey,
    composer: {
      initialServerId: serverId,
      ...(setup && { initialValues: readInitialValues(setup) }),
      ...(initialFeatureValues && { initialFeatureValues }),
      isVisible: true,
      lockedWorkingDir: cwd,
    },
  });
  const { composerState: form } = draft;
  const { isSubmitting, firstMessage, errorMessage, handleCreateFromInput } = useDraftAgentCreateFlow({
    serverId,
    workspaceId,
    draftId,
    choice: form,
    cwd,
    onSubmitted: () => void form.persistFormPreferences(),
  });
  useDraftCommands({ serverId, tabId, form, enabled: isInteractive && !isSubmitting });

  const composer = useChatComposer({ cwd, draftKey, draft, draftId });
  const isCompact = useIsCompactFormFactor();
  const content = firstMessage ? (
    <AgentStreamView
      agentId={tabId}
      serverId={serverId}
      context={{ cwd, workspaceId }}
      streamItems={[firstMessage] satisfies StreamItem[]}
      pendingPermissions={noPermissions}
      pendingMessageSubmissions={[{ clientMessageId: firstMessage.id }]}
      turnPresentation={beginning}
      onOpenWorkspaceFile={openFileInWorkspace}
    />
  ) : (
    <ScrollView style={styles.scroller} contentContainerStyle={styles.content}>
      {errorMessage && <Alert variant="error" description={<Text style={styles.error}>{errorMessage}</Text>} />}
    </ScrollView>
  );
  return (
    <ChatSurface>
      {content}
      <ComposerArea serverId={serverId}>
        {(layout) => (
          <>
            {!isSubmitting && openImportSheet && <ComposerImportPill onPress={openImportSheet} />}
            <Composer
              {...layout}
              {...composer}
              agentId={tabId}
              onSubmitMessage={handleCreateFromInput}
              isSubmitLoading={isSubmitting}
              takesTextMeanwhile
              // A phone's keyboard would cover the answer.
              blurOnSubmit={!isWeb || isCompact}
              commandDraftConfig={form.commandDraftConfig}
              draftAgentControls={{ ...form.agentControls, disabled: isSubmitting }}
            />
          </>
        )}
      </ComposerArea>
    </ChatSurface>
  );
}

interface DraftCommands {
  serverId: string;
  tabId: string;
  form: DraftComposerState;
  enabled: boolean;
}

/** Has the command center offer what can be chosen for the agent. */
function useDraftCommands({ serverId, tabId, form, enabled }: DraftCommands): void {
  const { agentControls: controls } = form;
  useAgentControlCommandCenterActions({
    sourceId: `draft:${serverId}:${tabId}`,
    enabled,
    controls: {
      serverId,
      ownerKey: tabId,
      provider: form.selectedProvider,
      providerDefinitions: form.providerDefinitions,
      models: {
        providers: form.modelSelectorProviders,
        selectedProvider: form.selectedProvider,
        selectedModelId: form.effectiveModelId,
        select: form.setProviderAndModelFromUser,
      },
      thinking: {
        options: form.availableThinkingOptions,
        selectedId: form.selectedThinkingOptionId,
        select: form.setThinkingOptionFromUser,
      },
      modes: {
        options: form.modeOptions,
        selectedId: form.selectedMode,
        select: form.setModeFromUser,
      },
      features: { list: controls.features, set: controls.onSetFeature },
    },
  });
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  scroller: { flex: 1 },
  content: { ...streamColumn, flexGrow: 1, justifyContent: "flex-end", paddingVertical: spacing[4] },
  error: { color: colors.statusDanger, ...text.body },
}));
