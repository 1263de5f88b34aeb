/*
 * Lets the pane's find bar search the terminal's buffer. Queries go through the returned object
 * into the search addon, and each change in its results comes back through `onResult` with the
 * side on which the bar should lie. The bar's height is kept between calls, and stays 0 until
 * `setWidgetSize` is called.
 */
import { SearchAddon } from "@xterm/addon-search";
import type { Terminal } from "@xterm/xterm";
import type { TerminalFindMember, TerminalFindResult } from "../renderer/terminal-renderer";

const MOST_MATCHES = 1000;

/** Letters keep their colours, so what lies behind them stays close to the background. */
const onDark = { match: "#4d4413", active: "#806a00", border: "#ffd84d" };
const onLight = { match: "#fff0a8", active: "#ffd84d", border: "#806a00" };

/**
 * Reads the first three pairs of hex digits as red, green and blue and weighs them: "#1e1e1e"
 * gives 30 and is dark. A missing colour counts as black.
 */
function isDark(color = "#000000"): boolean {
  const [red = 0, green = 0, blue = 0] = (color.match(/[\da-f]{2}/gi) ?? []).map((part) => parseInt(part, 16));
  return red * 0.3 + green * 0.6 + blue * 0.1 < 128;
}

export function createTerminalSearch(
  terminal: Terminal,
  onResult: (result: TerminalFindResult) => void,
): TerminalFindMember {
  const search = new SearchAddon({ highlightLimit: MOST_MATCHES });
  terminal.loadAddon(search);
  let widgetHeight = 0;

  /** The bar lies above, unless the match does so too. */
  function place(): TerminalFindResult["placement"] {
    const selected = terminal.getSelectionPosition();
    const height = terminal.element?.clientHeight ?? 0;
    if (!selected || height === 0) return "top";
    const row = selected.start.y - terminal.buffer.active.viewportY;
    // With 24 rows in 480 pixels and a bar 40 high, a match in row 2 begins at 40, under 48, so
    // the bar goes to the bottom; row 3 begins at 60 and leaves it on top.
    return (row * height) / terminal.rows < widgetHeight + 8 ? "bottom" : "top";
  }
  search.onDidChangeResults(({ resultIndex, resultCount }) =>
    onResult({ resultIndex, resultCount, limited: resultCount >= MOST_MATCHES, placement: place() }),
  );

  return {
    setWidgetSize: ({ height }) => {
      widgetHeight = height;
    },
    search(query, direction) {
      const colors = isDark(terminal.options.theme?.background) ? onDark : onLight;
      // The addon reports results only for searches with decorations, so without these `onResult`
      // would stay silent.
      const options = {
        decorations: {
          matchBackground: colors.match,
          matchOverviewRuler: colors.border,
          activeMatchBackground: colors.active,
          activeMatchBorder: colors.border,
          activeMatchColorOverviewRuler: colors.border,
        },
      };
      // What came last is what people look for, so a new search goes upwards from the end.
      if (direction === "next") search.findNext(query, options);
      else search.findPrevious(query, options);
    },
    clear: () => search.clearDecorations(),
  };
}
