import type { AgentFeature, AgentSnapshotPayload } from "../../../src/protocol/agent-records.ts";
import type { AgentSessionConfig } from "../../../src/protocol/agent-session-config.ts";
import type { ProviderSnapshotEntry } from "../../../src/protocol/provider-records.ts";
import type { Prompt } from "./unheard-prompts.ts";

export interface NewAgent {
  id: string;
  config: AgentSessionConfig;
  workspaceId: string | undefined;
  labels?: Record<string, string>;
  /** What the agent is called when its configuration gives no title. */
  firstPrompt?: string;
  /** Under which it is made, so that a repeated request finds it. */
  creationKey?: string;
  /** For its program. */
  env?: Record<string, string>;
}

const capabilities = {
  supportsStreaming: true,
  supportsSessionPersistence: true,
  supportsSessionListing: true,
  supportsDynamicModes: true,
  supportsReasoningStream: true,
  supportsToolInvocations: true,
};
const longestTitle = 60;

export function describeNewAgent(
  { id, config, workspaceId, labels = {}, firstPrompt = "" }: NewAgent,
  provider: ProviderSnapshotEntry,
  { features, isScripted }: { features: AgentFeature[]; isScripted: boolean },
  now: Date,
): AgentSnapshotPayload {
  const time = now.toISOString();
  // An empty text leaves the choice to the provider, as null does.
  const usualModel = provider.models?.find(({ isDefault }) => isDefault);
  // A program knows best what it begins with here: in another project that may have been another model.
  const model = config.model || (isScripted && usualModel?.id) || null;
  const modeId = config.modeId || (provider.defaultModeId ?? null);
  // A program gives its session an id of its own, once there is one.
  const sessionId = isScripted ? id : null;
  const knownModel = model === null ? usualModel : provider.models?.find((known) => known.id === model);
  return {
    id,
    provider: provider.provider,
    cwd: config.cwd,
    workspaceId,
    model,
    features,
    thinkingOptionId: config.thinkingOptionId ?? null,
    effectiveThinkingOptionId: config.thinkingOptionId ?? knownModel?.defaultThinkingOptionId ?? null,
    createdAt: time,
    updatedAt: time,
    lastUserMessageAt: null,
    status: "idle",
    activeTurn: null,
    capabilities: {
      ...capabilities,
      supportsMcpServers: !isScripted,
      supportsRewindConversation: isScripted,
      supportsRewindFiles: isScripted,
      supportsRewindBoth: isScripted,
    },
    currentModeId: modeId,
    availableModes: provider.modes ?? [],
    pendingPermissions: [],
    persistence: sessionId === null ? null : { provider: provider.provider, sessionId },
    runtimeInfo: { provider: provider.provider, sessionId, model, modeId },
    title: config.title ?? titleFrom(firstPrompt),
    labels,
  };
}

/** The title of an agent that was given none. */
export function titleFrom(prompt: string): string | null {
  const line = prompt.trim().split("\n")[0] ?? "";
  if (line.length <= longestTitle) return line || null;
  return `${line.slice(0, longestTitle).replace(/\W*\s\S*$/, "")}…`;
}

/** The same for one that was told nothing, and only given something to look at. */
export function titleFromAttached({
  attachments = [],
  images = [],
}: Pick<Prompt, "attachments" | "images">): string | null {
  for (const attachment of attachments) {
    const name =
      attachment.type === "uploaded_file"
        ? attachment.fileName
        : attachment.type === "review"
          ? attachment.comments[0]?.body
          : attachment.title;
    const title = titleFrom(name ?? "");
    if (title) return title;
  }
  return images.length > 0 ? "Picture" : null;
}
