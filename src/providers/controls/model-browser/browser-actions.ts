import type { AgentProfileSeed } from "../../profiles/editor/profile-form-model";

/** What a choice in the model browser leads to. Without its action a control is not shown. */
export interface ModelBrowserActions {
  onSelect: (provider: string, modelId: string) => void;
  onApplyProfile?: (profileId: string) => void;
  /** Leads to the list of all profiles. */
  onEditProfiles?: () => void;
  onCreateProfile?: (seed: AgentProfileSeed) => void;
  onEditProfile?: (profileId: string) => void;
  onRetryProvider?: (providerId: string) => void;
  isRetryingProvider?: boolean;
}
