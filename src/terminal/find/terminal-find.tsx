/*
 * Shows a find bar over a terminal and passes what is typed there to the renderer, which does the
 * searching. Results come back by another way: the owner calls `update` on the handle, and the bar
 * turns the latest result into its status text and its place at the top or bottom. The query
 * outlives closing, so that reopening can repeat the search, until `reset` drops it.
 */
import { useImperativeHandle, useRef, useState, type Ref } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { PaneFind, type PaneFindHandle } from "@/ui/pane-find/pane-find";
import { useFindShortcut } from "@/ui/pane-find/use-find-shortcut";
import { useStableEvent } from "@/ui/use-stable-event";
import type { TerminalFindResult, TerminalRendererHandle } from "../renderer/terminal-renderer";

export interface TerminalFindHandle {
  open: () => void;
  /**
   * Replaces the last result whole; nothing is merged.
   */
  update: (result: TerminalFindResult) => void;
  /** Closes it and forgets the query. */
  reset: () => void;
}

interface Props {
  ref?: Ref<TerminalFindHandle>;
  /** Read each time that it is needed. */
  getRenderer: () => TerminalRendererHandle | null;
  /** The person works in this terminal, and it can be searched. */
  active: boolean;
  focusTerminal: () => void;
}

/**
 * An index of -1 means that no match is the current one.
 */
const nothingFound: TerminalFindResult = { resultIndex: -1, resultCount: 0, limited: false, placement: "top" };

/** The find bar over a terminal's output. What is found is the renderer's affair. */
export function TerminalFind({ ref, getRenderer, active, focusTerminal }: Props) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  const [query, setQuery] = useState("");
  const [result, setResult] = useState(nothingFound);
  const widget = useRef<PaneFindHandle>(null);

  // Gives back whether the bar could open. Closing has cleared the renderer's search, so a query
  // that was kept is searched again, but not when the bar is open already. The focus call serves
  // that second case: on a fresh opening the bar is not mounted yet and the ref is null.
  const open = useStableEvent((): boolean => {
    const find = getRenderer()?.find;
    if (!active || !find) return false;
    if (!isOpen && query) find.search(query);
    setOpen(true);
    widget.current?.focus();
    return true;
  });
  useImperativeHandle(
    ref,
    () => ({
      open: () => void open(),
      update: setResult,
      // Unlike `close`, this leaves the renderer's search and the focus alone.
      reset() {
        setOpen(false);
        setQuery("");
        setResult(nothingFound);
      },
    }),
    [open],
  );
  useFindShortcut(active, open);

  // Keeps `query` for the next opening.
  function close(): void {
    getRenderer()?.find?.clear();
    setOpen(false);
    focusTerminal();
  }

  // `resultIndex` counts from 0 and people from 1: index 2 of 1000 results with `limited` set
  // reads as 3 of "1000+".
  const { resultIndex, resultCount, limited, placement } = result;
  const total = `${resultCount}${limited ? "+" : ""}`;
  // The order matters: an empty query has no results either, but should say nothing rather than
  // "no matches".
  function describeMatches(): string {
    if (!query) return "";
    if (resultCount === 0) return t("paneFind.noMatches");
    if (resultIndex < 0) return t("paneFind.total", { total });
    return t("paneFind.position", { current: resultIndex + 1, total });
  }

  // Has to stay below the hooks, which must run in the same order whether the bar is open or not.
  if (!isOpen) return null;
  return (
    <View pointerEvents="box-none" style={[styles.overlay, placement === "top" ? styles.top : styles.bottom]}>
      <View
        style={styles.frame}
        onLayout={({ nativeEvent: { layout } }) =>
          getRenderer()?.find?.setWidgetSize({ width: layout.width, height: layout.height })
        }
      >
        <PaneFind
          ref={widget}
          query={query}
          status={describeMatches()}
          canNavigate={resultCount > 0}
          onQueryChange={(text) => {
            // The renderer gets `text`, since `query` still holds the former value until the next
            // drawing.
            setQuery(text);
            getRenderer()?.find?.search(text);
          }}
          onNext={() => getRenderer()?.find?.search(query, "next")}
          onPrevious={() => getRenderer()?.find?.search(query, "previous")}
          onClose={close}
        />
      </View>
    </View>
  );
}

/**
 * The overlay spans the full width, but with `box-none` it takes no touches itself, so the
 * terminal beside the bar stays usable.
 */
const styles = StyleSheet.create(({ spacing }) => ({
  overlay: { position: "absolute", left: 0, right: 0, zIndex: 30, alignItems: "flex-end", padding: spacing[2] },
  top: { top: 0 },
  bottom: { bottom: 0 },
  frame: { maxWidth: "100%" },
}));
