/*
 * Draws the bar above a page: history, reload, address, element tools, device size and developer
 * tools. Commands go straight to the browser's webview, looked up by id, while what the buttons
 * show comes from the record, which page events update in turn. The address field and device menu
 * write to the store; the field also starts the load itself, since changing the record's address
 * does not move the page. It keeps its own copy of the address, so that typing and navigation do
 * not disturb each other.
 */
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useTakesKeyboard } from "@/panels/panes/use-takes-keyboard";
import type { WorkspacePlace } from "@/session/workspace-identity";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { IconButton } from "@/ui/controls/icon-button";
import { ArrowLeft, ArrowRight, CodeXml, Monitor, RotateCw, X } from "@/ui/icons";
import { focusWithRetries } from "@/ui/keyboard/focus-with-retries";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { IconMenuTrigger } from "@/ui/menu/icon-menu-trigger";
import type { EditingTextInputHandle } from "@/ui/text-input/editing-text-input-props";
import {
  createFixedBrowserViewport,
  RESPONSIVE_BROWSER_VIEWPORT,
  type BrowserRecord,
  type BrowserViewport,
} from "./browser-records";
import { getBrowserStore } from "./browser-store";
import { DEFAULT_BROWSER_URL, normalizeBrowserUrl } from "./browser-url";
import { ElementTools } from "./element-tools";
import { loadPage } from "./follow-page";
import { getResidentBrowserWebview } from "./resident-webviews";
import type { WebviewElement } from "./webview-element";

interface Props {
  browserId: string;
  record: BrowserRecord | null;
  place: WorkspacePlace;
}

/** Where the page comes from, and what can be done with it. */
export function BrowserToolbar({ browserId, record, place }: Props) {
  const { t } = useTranslation();
  const { url = DEFAULT_BROWSER_URL, isLoading = false, canGoBack = false, canGoForward = false } = record ?? {};
  const order = (name: "goBack" | "goForward" | "reload" | "stop" | "openDevTools") => () => {
    // Looked up at press time, as the webview may be created after this render; with none, or
    // where it lacks the method, the press does nothing.
    const view: WebviewElement | null = getResidentBrowserWebview(browserId);
    view?.[name]?.();
  };
  return (
    <View style={styles.bar}>
      <IconButton
        icon={ArrowLeft}
        label={t("workspace.browser.controls.back")}
        disabled={!canGoBack}
        onPress={order("goBack")}
      />
      <IconButton
        icon={ArrowRight}
        label={t("workspace.browser.controls.forward")}
        disabled={!canGoForward}
        onPress={order("goForward")}
      />
      <IconButton
        icon={isLoading ? X : RotateCw}
        label={t(isLoading ? "workspace.browser.controls.stopLoading" : "workspace.browser.controls.refresh")}
        onPress={order(isLoading ? "stop" : "reload")}
      />
      <AddressField browserId={browserId} url={url} />
      <ElementTools browserId={browserId} isLoading={isLoading} place={place} />
      <DeviceMenu browserId={browserId} viewport={record?.viewport ?? RESPONSIVE_BROWSER_VIEWPORT} />
      <IconButton icon={CodeXml} label={t("workspace.browser.controls.openDevTools")} onPress={order("openDevTools")} />
    </View>
  );
}

function AddressField({ browserId, url }: { browserId: string; url: string }) {
  const { t } = useTranslation();
  const field = useRef<EditingTextInputHandle>(null);
  const [isEditing, setEditing] = useState(false);
  // The address last handed to the field. It may lag behind `url` while the field has focus, and
  // catches up during the first render after blur.
  const [shownUrl, setShownUrl] = useState(url);
  // A page that moves on must not take away what is being typed.
  if (!isEditing && shownUrl !== url) setShownUrl(url);

  // Submits the typed address. The record is written before the load, because `loadPage` sets
  // `lastError` for an address it refuses, and the reset to null here would otherwise wipe it.
  function go(): void {
    const next = normalizeBrowserUrl(field.current?.getText());
    field.current?.blur();
    // A new address drops the old page's title and icon. For an unchanged one this is false, which
    // spreads to nothing, so both stay.
    const unknown = next !== url && { title: "", faviconUrl: null };
    getBrowserStore()
      .getState()
      .updateBrowser(browserId, { url: next, lastError: null, ...unknown });
    // With no webview yet, just the record changes; the pane reads the address from there when it
    // asks for one.
    const view = getResidentBrowserWebview(browserId);
    if (view) loadPage(browserId, view, next);
  }
  // In an empty tab the address is typed next, so its field takes the focus.
  const takesKeyboard = useTakesKeyboard();
  // Decided once, at mount. The pane asks for its webview in an effect, after this render, so a
  // fresh tab has none here, while a remounted one may have it and then leaves the focus alone.
  const [isNew] = useState(() => url === DEFAULT_BROWSER_URL && takesKeyboard && !getResidentBrowserWebview(browserId));
  useEffect(() => {
    const { current } = field;
    if (!isNew || !current) return;
    return focusWithRetries({
      focus: () => current.focus(),
      isFocused: () => current.getNativeRef?.() === document.activeElement,
      deferInitialAttempt: true,
    });
  }, [isNew]);
  return (
    <View style={styles.address}>
      <FormTextInput
        ref={field}
        size="sm"
        accessibilityLabel={t("workspace.browser.controls.browserUrl")}
        placeholder={t("workspace.browser.controls.enterUrl")}
        initialValue={shownUrl}
        resetKey={shownUrl}
        autoCapitalize="none"
        autoCorrect={false}
        selectTextOnFocus
        onFocus={() => setEditing(true)}
        onBlur={() => setEditing(false)}
        onSubmitEditing={go}
      />
    </View>
  );
}

/**
 * Width and height in px. The width serves as React key below, so two entries must not share one.
 */
const devices = [
  [390, 844],
  [820, 1180],
  [1280, 800],
  [1920, 1080],
] as const;

function DeviceMenu({ browserId, viewport }: { browserId: string; viewport: BrowserViewport }) {
  const { t } = useTranslation();
  // Choosing the current size again changes nothing, since the store finds the record equal.
  const choose = (next: BrowserViewport) => () =>
    getBrowserStore().getState().updateBrowser(browserId, { viewport: next });
  // A fixed viewport of another size, say 500 × 500, marks none of the entries as selected.
  return (
    <DropdownMenu>
      <IconMenuTrigger icon={Monitor} label={t("workspace.browser.devices.label")} />
      <DropdownMenuContent align="end" width={180}>
        <DropdownMenuItem selected={viewport.mode === "responsive"} onSelect={choose(RESPONSIVE_BROWSER_VIEWPORT)}>
          {t("workspace.browser.devices.responsive")}
        </DropdownMenuItem>
        {devices.map(([width, height]) => (
          <DropdownMenuItem
            key={width}
            selected={viewport.mode === "fixed" && viewport.width === width && viewport.height === height}
            onSelect={choose(createFixedBrowserViewport(width, height))}
          >
            {`${width} × ${height}`}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const styles = StyleSheet.create(({ colors, spacing, borderWidth }) => ({
  bar: {
    flexDirection: "row",
    flexWrap: "wrap",
    alignItems: "center",
    gap: spacing[1],
    padding: spacing[1],
    borderBottomWidth: borderWidth[1],
    borderBottomColor: colors.border,
  },
  address: { flexGrow: 1, flexShrink: 1, flexBasis: 100, minWidth: 0 },
}));
