/*
 * Puts the model and the other settings of an agent behind one button that opens a sheet. In a
 * compact window the sheet starts with the settings as rows, and the model's row pushes a second
 * sheet with the models; in a wider one, browser and settings stand one above the other in a
 * single sheet. Each sheet has its own browser state over the same providers, so searching in one
 * leaves the other as it was. closePushed takes away the upper sheet, closeAll both, and onClose
 * is called by closeAll alone.
 */
import { useState, type ReactElement, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Keyboard, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { ComboboxTrigger } from "@/ui/combobox/combobox-trigger";
import { ScrollView } from "@/ui/scroll-view";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useProviderIcon } from "../icons/use-provider-icon";
import type { ModelBrowserView } from "../models/model-browser-view";
import type { ProviderSelectorProvider } from "../models/provider-rows";
import { AgentControlTrigger } from "./agent-control-trigger";
import { andFirst, type CombinedModelSelectorProps } from "./combined-model-selector";
import { useComposerControlLayout } from "./control-layout";
import { ModelBrowser } from "./model-browser/model-browser";
import { ModelProviderGlyph } from "./model-browser/model-provider-glyph";
import { useModelBrowser } from "./model-browser/use-model-browser";
import { TOOLBAR_CONTROL_REACH, toolbarControlStyle } from "./toolbar-control-style";

/**
 * The omitted props concern the placement of a dropdown and the look of its trigger, both of which
 * are settled here.
 */
interface Props extends Omit<
  CombinedModelSelectorProps,
  "desktopPlacement" | "desktopMinWidth" | "renderTrigger" | "triggerFill" | "toolbar"
> {
  /** Null: the model has no thinking options. */
  thinkingLabel: string | null;
  /** An agent that runs keeps its provider. */
  canSwitchProvider: boolean;
  /** What else the agent runs with, a row each. False: nothing. */
  children: ReactNode;
}

/** Where the list of all models opens that the settings lead to. */
export function resolveModelSheetOpening({
  canSwitchProvider,
  providers,
  selectedProvider,
}: {
  canSwitchProvider: boolean;
  providers: readonly ProviderSelectorProvider[];
  selectedProvider: string;
}): ModelBrowserView {
  // Falls back to the first provider if the selected one isn't listed. With switching off and
  // providers "a" and "b", a selected "b" opens the models of "b", and an unknown "c" those of
  // "a". An empty list leaves no provider to open, so the view is then that of all models.
  const provider = providers.find(({ id }) => id === selectedProvider) ?? providers[0];
  if (canSwitchProvider || !provider) return { kind: "all" };
  return { kind: "provider", providerId: provider.id, providerLabel: provider.label };
}

/**
 * Outside the component, so that both sheets get the same array on each render.
 */
const snapPoints = ["80%", "90%"];

/** All that an agent runs with behind one button, for narrow composers. */
export function CompactModelSheet({
  thinkingLabel,
  canSwitchProvider,
  children,
  disabled = false,
  onOpen,
  onClose,
  ...browser
}: Props) {
  const { t } = useTranslation();
  const { glyphSize } = useComposerControlLayout();
  // The window decides on one sheet or two, not the composer: a narrow composer may stand in a
  // wide window.
  const isCompactWindow = useIsCompactFormFactor();
  const { selectedProvider, serverId = null, onSelect, onApplyProfile, onEditProfiles } = browser;
  const { onCreateProfile, onEditProfile } = browser;
  // The same fallback as in resolveModelSheetOpening. If the provider can't be switched, both
  // browsers see this one alone: from "a", "b" and "c" with "b" selected, the list becomes just
  // "b". Without any provider it is empty.
  const own = browser.providers.find(({ id }) => id === selectedProvider) ?? browser.providers[0];
  const providers = canSwitchProvider ? browser.providers : own ? [own] : [];

  const [isOpen, setOpen] = useState(false);
  const [isPushedOpen, setPushedOpen] = useState(false);
  // Both states are created on each render, whether or not the pushed sheet is in use, because
  // hooks can't depend on the window's size.
  const main = useModelBrowser({ ...browser, providers });
  const pushed = useModelBrowser({ ...browser, providers });

  // The keyboard is sent away first, as the composer may have it up when the sheet appears. The
  // view is set to show everything before onOpen tells the caller.
  const open = () => {
    Keyboard.dismiss();
    main.showAll();
    setOpen(true);
    onOpen?.();
  };
  // Leaves the main sheet open and therefore doesn't call onClose.
  const closePushed = () => {
    setPushedOpen(false);
    pushed.reset();
  };
  // The flag of the pushed sheet doesn't depend on that of the main one. If it were left set here,
  // the pushed sheet would remain visible without the sheet below it.
  const closeAll = () => {
    closePushed();
    setOpen(false);
    main.reset();
    onClose?.();
  };
  // The view is chosen at each opening from the current provider. An agent that can't switch lands
  // directly among the models of its provider; otherwise the browser starts with all.
  const openPushed = () => {
    Keyboard.dismiss();
    const view = resolveModelSheetOpening({ canSwitchProvider, providers, selectedProvider });
    if (view.kind === "all") pushed.showAll();
    else pushed.drillDown(view.providerId, view.providerLabel);
    setPushedOpen(true);
  };

  // Both sheets are closed before a profile action runs, so what it opens doesn't have to share
  // the screen with them. An action that wasn't given stays undefined.
  const profileActions = {
    onEditProfiles: onEditProfiles && andFirst(closeAll, onEditProfiles),
    onCreateProfile: onCreateProfile && andFirst(closeAll, onCreateProfile),
    onEditProfile: onEditProfile && andFirst(closeAll, onEditProfile),
  };
  // Either state would do for the label, as both are made from the same props.
  const modelLabel = main.selectedModelLabel;
  const providerIcon = useProviderIcon(selectedProvider, serverId);
  const spokenLabel = t("modelSelector.selectedModel", { model: modelLabel });
  // If the header has no search, this stays empty too. With a fixed provider the placeholder is
  // replaced; when switching is possible, the spread false adds nothing and the header's own text
  // remains.
  const search = main.header.search && {
    ...main.header.search,
    ...(!canSwitchProvider && { placeholder: t("modelSelector.searchPlaceholder") }),
  };
  // Draws the main browser for both layouts. The compact one passes the settings rows as root
  // content, so they appear inside the browser; the wide one passes nothing and draws them below
  // it.
  const browse = (rootBrowseContent?: ReactElement) => (
    <ModelBrowser
      {...browser}
      {...profileActions}
      state={main}
      searchAllOnFocus={isCompactWindow}
      rootBrowseContent={rootBrowseContent}
      onSelect={(provider, modelId) => {
        // In a wide window a choice ends the visit. In a compact one the sheet stays open and goes
        // back to showing all, so that the thinking option or the mode can be changed next.
        onSelect(provider, modelId);
        if (!isCompactWindow) return closeAll();
        Keyboard.dismiss();
        main.showAll();
      }}
      onApplyProfile={(profileId) => {
        // Unlike a single model, a profile closes the sheets in both layouts.
        onApplyProfile?.(profileId);
        closeAll();
      }}
    />
  );

  // The button shows the part of the label after its last slash: "group/model" has it at 5, so the
  // text starts at 6 and reads "model". Without a slash lastIndexOf gives -1, the text starts at 0
  // and nothing is cut. The spoken label keeps the full name. An empty thinking label is left out
  // just like null.
  return (
    <>
      <ComboboxTrigger
        chevron={null}
        accessibilityLabel={spokenLabel}
        aria-expanded={isOpen}
        testID="combined-model-selector"
        disabled={disabled}
        hitSlop={TOOLBAR_CONTROL_REACH}
        onPress={isOpen ? closeAll : open}
        style={({ pressed }) => toolbarControlStyle({ pressed, open: isOpen, disabled })}
      >
        {selectedProvider.trim() !== "" && (
          <View style={styles.glyph}>
            <ModelProviderGlyph provider={selectedProvider} serverId={serverId} size={glyphSize} />
          </View>
        )}
        <View style={styles.labels}>
          <Text numberOfLines={1} style={styles.model}>
            {modelLabel.slice(modelLabel.lastIndexOf("/") + 1)}
          </Text>
          {!!thinkingLabel && <Text style={styles.thinking}>{thinkingLabel}</Text>}
        </View>
      </ComboboxTrigger>

      <AdaptiveModalSheet
        testID="agent-controls-model-sheet"
        header={{ ...main.header, title: t("modelSelector.selectModel"), search }}
        visible={isOpen}
        onClose={closeAll}
        snapPoints={snapPoints}
        scrollable={false}
        contentStyle={styles.content}
        desktopHeight={640}
      >
        {isCompactWindow ? (
          <View testID="agent-controls-model-viewport" style={styles.fill}>
            {browse(
              <View testID="agent-controls-settings-list" style={styles.settings}>
                <AgentControlTrigger
                  surface="sheet"
                  icon={providerIcon}
                  label={t("modelSelector.model")}
                  value={modelLabel}
                  accessibilityLabel={spokenLabel}
                  testID="agent-controls-model"
                  disabled={disabled}
                  onPress={openPushed}
                />
                {children}
              </View>,
            )}
          </View>
        ) : (
          <>
            <View testID="agent-controls-model-viewport" style={styles.fill}>
              {browse()}
            </View>
            {children && (
              <ScrollView
                testID="agent-controls-settings-list"
                style={styles.rest}
                contentContainerStyle={styles.settings}
              >
                {children}
              </ScrollView>
            )}
          </>
        )}
      </AdaptiveModalSheet>

      {isCompactWindow && (
        <AdaptiveModalSheet
          testID="agent-controls-model-browser-sheet"
          header={pushed.header}
          visible={isPushedOpen}
          onClose={closePushed}
          presentation="push"
          snapPoints={snapPoints}
          scrollable={false}
          contentStyle={styles.content}
        >
          <View testID="agent-controls-model-browser-viewport" style={styles.fill}>
            <ModelBrowser
              {...browser}
              {...profileActions}
              state={pushed}
              searchAllOnFocus
              showProfilesSection={false}
              onSelect={(provider, modelId) => {
                // Closes just the pushed sheet, so the user is back at the settings rows with the
                // new model chosen.
                onSelect(provider, modelId);
                closePushed();
              }}
            />
          </View>
        </AdaptiveModalSheet>
      )}
    </>
  );
}

/**
 * The model's name shrinks and the thinking label doesn't, so a long name is cut before the label
 * is. In a wide window the settings take at most half of the height and scroll beyond that, which
 * keeps room for the browser above; its minHeight of 0 lets it become smaller than its content.
 */
const styles = StyleSheet.create(({ borderWidth, colors, spacing, text }) => ({
  glyph: { flexShrink: 0 },
  labels: {
    flexShrink: 1,
    minWidth: 0,
    flexDirection: "row",
    // Without room for both, the second one goes to a second line, which is cut off.
    flexWrap: "wrap",
    height: text.body.lineHeight,
    columnGap: spacing[1],
    overflow: "hidden",
  },
  model: { flexShrink: 1, color: colors.foregroundMuted, ...text.body },
  thinking: { flexShrink: 0, color: colors.foregroundExtraMuted, ...text.body },
  // So that the rows' icons stand below the title.
  content: { paddingHorizontal: spacing[3], paddingVertical: 0, gap: 0 },
  fill: { flex: 1, minHeight: 0 },
  settings: { gap: spacing[1], paddingVertical: spacing[3] },
  rest: { flexGrow: 0, maxHeight: "50%", borderTopWidth: borderWidth[1], borderTopColor: colors.border },
}));
