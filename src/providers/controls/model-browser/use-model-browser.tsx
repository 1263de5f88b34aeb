import { useState } from "react";
import { useTranslation } from "react-i18next";
import { isWeb } from "@/device/platform";
import type { SheetHeader } from "@/ui/sheets/sheet-header";
import { ICON_SIZE } from "@/ui/theme/scales";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableEvent } from "@/ui/use-stable-event";
import { resolveInitialModelBrowserView, type ModelBrowserView } from "../../models/model-browser-view";
import {
  getAllProviderModelRows,
  resolveSelectedModelLabel,
  type ProviderSelectorProvider,
} from "../../models/provider-rows";
import type { AgentProfilePicker } from "../../profiles/use-agent-profile-picker";
import { ModelProviderGlyph } from "./model-provider-glyph";
import { ProviderSettingsAction } from "./provider-settings-action";

interface ModelBrowserOptions {
  providers: readonly ProviderSelectorProvider[];
  selectedProvider: string;
  selectedModel: string;
  isLoading: boolean;
  /** What the model is called where no list says so: it is offered no more, or its provider has failed. */
  modelName?: string;
  /** Null: the host has none. */
  profiles?: AgentProfilePicker | null;
  serverId?: string | null;
}

/** Where a model browser stands, for the surface that it is shown on: a popover, a sheet or part of one. */
export interface ModelBrowserState extends Required<Omit<ModelBrowserOptions, "modelName">> {
  view: ModelBrowserView;
  searchQuery: string;
  isSearchFocused: boolean;
  header: SheetHeader;
  selectedModelLabel: string;
  /** Of a popover. */
  desktopFixedHeight: number;
  /** Call it whenever the surface opens: it goes to where the choice is. */
  prepareToOpen: () => void;
  showAll: () => void;
  drillDown: (providerId: string, providerLabel: string) => void;
  /** Forgets the search. */
  reset: () => void;
}

const HEIGHT = { least: 220, most: 400, base: 80, row: 40 };
/** Above the profiles, and between them and the models. */
const PROFILE_HEADINGS = 2;
/** What went wrong, in a few lines, and the button that tries again take as much room. */
const ROWS_OF_ERROR = 5;

function countRowsInView(
  view: ModelBrowserView,
  providers: readonly ProviderSelectorProvider[],
  profiles: AgentProfilePicker | null,
): number {
  const own = view.kind === "all" ? providers : providers.filter(({ id }) => id === view.providerId);
  if (view.kind === "provider" && own[0]?.modelSelection.kind === "error") return ROWS_OF_ERROR;
  const ids = new Set(own.map(({ id }) => id));
  const profileCount = profiles?.rows.filter(({ provider }) => ids.has(provider)).length ?? 0;
  // Without any there is a row that makes one.
  const profileRows = profileCount > 0 ? profileCount + PROFILE_HEADINGS : Number(profiles !== null);
  return getAllProviderModelRows(own).length + profileRows;
}

export function useModelBrowser({
  providers,
  selectedProvider,
  selectedModel,
  isLoading,
  modelName,
  profiles = null,
  serverId = null,
}: ModelBrowserOptions): ModelBrowserState {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const [view, setView] = useState<ModelBrowserView>({ kind: "all" });
  const [searchQuery, setSearchQuery] = useState("");
  const [isSearchFocused, setSearchFocused] = useState(false);
  const [resets, setResets] = useState(0);

  const reset = useStableEvent(() => {
    setSearchQuery("");
    setSearchFocused(false);
    setResets((count) => count + 1);
  });
  const showAll = useStableEvent(() => {
    setView({ kind: "all" });
    reset();
  });
  const drillDown = useStableEvent((providerId: string, providerLabel: string) => {
    setView({ kind: "provider", providerId, providerLabel });
    reset();
  });
  const prepareToOpen = useStableEvent(() => {
    const hasProfiles = Boolean(profiles?.rows.length);
    setView(resolveInitialModelBrowserView({ providers, selectedProvider, selectedModel, hasProfiles }));
  });

  const search = {
    onChange: setSearchQuery,
    onFocus: () => setSearchFocused(true),
    onBlur: () => setSearchFocused(false),
    // On a phone's page its keyboard would cover half of the list.
    autoFocus: isWeb && !isCompact,
  };
  const header: SheetHeader =
    view.kind === "all"
      ? {
          title: t("modelSelector.title"),
          search: {
            ...search,
            resetKey: `all:${resets}`,
            placeholder: t("modelSelector.searchAllPlaceholder"),
            testID: "model-search-all-input",
          },
        }
      : {
          title: view.providerLabel,
          leading: (
            <ModelProviderGlyph provider={view.providerId} serverId={serverId} size={ICON_SIZE.md} tone="foreground" />
          ),
          // The provider may be gone by now.
          back: providers.length === 1 && providers[0]!.id === view.providerId ? undefined : { onPress: showAll },
          actions: (
            <ProviderSettingsAction
              serverId={serverId}
              provider={view.providerId}
              label={t("modelSelector.openProviderSettings", { provider: view.providerLabel })}
            />
          ),
          search: {
            ...search,
            resetKey: `${view.providerId}:${resets}`,
            placeholder: t("modelSelector.searchPlaceholder"),
            testID: "model-search-input",
          },
        };

  const ownRows = getAllProviderModelRows(providers.filter(({ id }) => id === selectedProvider));
  const isNamed = ownRows.some(({ modelId }) => modelId === selectedModel);
  const isAwaited = isLoading && ownRows.length === 0;
  const wantedHeight = HEIGHT.base + HEIGHT.row * countRowsInView(view, providers, profiles);
  return {
    serverId,
    providers,
    selectedProvider,
    selectedModel,
    isLoading,
    profiles,
    view,
    searchQuery,
    isSearchFocused,
    header,
    selectedModelLabel:
      modelName && !isNamed && !isAwaited
        ? modelName
        : resolveSelectedModelLabel({ providers, selectedProvider, selectedModel, isLoading }),
    desktopFixedHeight: Math.min(HEIGHT.most, Math.max(HEIGHT.least, wantedHeight)),
    prepareToOpen,
    showAll,
    drillDown,
    reset,
  };
}
