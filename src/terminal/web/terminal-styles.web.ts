/** What the emulator's elements need to lie where it expects them, and our own few around them. */
const terminalCss = `
.terminal-box { contain: content; position: relative; flex: 1; min-width: 0; min-height: 0; overflow: hidden; touch-action: none; padding: 8px 0 0 10px; box-sizing: border-box }
.terminal-box[data-foreign-size] { overflow: auto; touch-action: auto }
.terminal-box[data-foreign-size] .xterm { width: max-content; min-width: 100% }
.terminal-address { position: absolute; left: 0; bottom: 0; z-index: 20; max-width: 90%; padding: 3px 8px; overflow: hidden; white-space: nowrap; text-overflow: ellipsis; font: 12px system-ui, sans-serif; color: #f5f5f5; background: #202020; border-top-right-radius: 6px; pointer-events: none }
.terminal-address:empty { display: none }
.xterm { position: relative; cursor: text; user-select: none; -webkit-user-select: none }
.xterm:focus { outline: none }
.xterm .xterm-helpers { position: absolute; top: 0; z-index: 5 }
.xterm .xterm-helper-textarea { position: absolute; left: -9999em; top: 0; z-index: -5; width: 0; height: 0; margin: 0; padding: 0; border: 0; opacity: 0; resize: none; overflow: hidden; white-space: nowrap }
.xterm .composition-view { position: absolute; z-index: 1; display: none; white-space: nowrap; color: #fff; background: #000 }
.xterm .composition-view.active { display: block }
.xterm .xterm-viewport { position: absolute; inset: 0; overflow: hidden; cursor: default }
.xterm .xterm-screen { position: relative }
.xterm .xterm-screen canvas { position: absolute; left: 0; top: 0 }
.xterm-char-measure-element { position: absolute; top: 0; left: -9999em; display: inline-block; visibility: hidden; line-height: normal }
.xterm.enable-mouse-events { cursor: default }
.xterm.xterm-cursor-pointer, .xterm .xterm-cursor-pointer { cursor: pointer }
.xterm.column-select.focus { cursor: crosshair }
.xterm .xterm-accessibility:not(.debug), .xterm .xterm-message { position: absolute; inset: 0; z-index: 10; color: transparent; pointer-events: none }
.xterm .xterm-accessibility-tree { font-family: monospace; white-space: pre; user-select: text }
.xterm .xterm-accessibility-tree:not(.debug) *::selection { color: transparent }
.xterm .xterm-accessibility-tree > div { width: fit-content; transform-origin: left }
.xterm .live-region { position: absolute; left: -9999px; width: 1px; height: 1px; overflow: hidden }
.xterm-dim { opacity: 1 !important }
.xterm-underline-1 { text-decoration: underline }
.xterm-underline-2 { text-decoration: double underline }
.xterm-underline-3 { text-decoration: wavy underline }
.xterm-underline-4 { text-decoration: dotted underline }
.xterm-underline-5 { text-decoration: dashed underline }
.xterm-overline { text-decoration: overline }
.xterm-overline.xterm-underline-1 { text-decoration: overline underline }
.xterm-strikethrough { text-decoration: line-through }
.xterm-screen .xterm-decoration-container .xterm-decoration { position: absolute; z-index: 6 }
.xterm-screen .xterm-decoration-container .xterm-decoration.xterm-decoration-top-layer { z-index: 7 }
.xterm-decoration-overview-ruler { position: absolute; top: 0; right: 0; z-index: 8; pointer-events: none }
.xterm-decoration-top { position: relative; z-index: 2 }
.xterm .xterm-scrollable-element > .scrollbar { cursor: default }
.xterm .xterm-scrollable-element > .scrollbar > .slider { border-radius: 4px }
.xterm .xterm-scrollable-element > .visible { z-index: 11; opacity: 1; transition: opacity 100ms linear }
.xterm .xterm-scrollable-element > .invisible { opacity: 0; pointer-events: none }
.xterm .xterm-scrollable-element > .invisible.fade { transition: opacity 800ms linear }
.xterm .xterm-scrollable-element > .shadow { display: none }
@media (prefers-reduced-motion: reduce) { .xterm .xterm-scrollable-element > * { transition: none !important } }
`;

/** Once in a page. */
export function addTerminalStyles(page: Document): void {
  // The id is what a later call recognises the sheet by, so the check below and the new element
  // have to use the same one.
  const id = "terminal-styles";
  // Each `TerminalScreen` calls this from its constructor, so with several terminals, or one
  // opened again, all calls but the first end here. Disposing of a screen leaves the sheet where
  // it is, because other screens in the page may still depend on it.
  if (page.getElementById(id)) return;
  // Made by the document that was passed in, not by the global one, so a box in another window
  // gets its styles in its own page. The check by id is per document too.
  const style = page.createElement("style");
  style.id = id;
  // Set as text, so the `>` in the selectors reaches the style sheet as written and nothing is
  // parsed as markup.
  style.textContent = terminalCss;
  // This has to happen before the terminal is opened and measured, because the screen reads the
  // padding of `.terminal-box` back from the computed style. With 10 pixels on the left and 12
  // kept for the scroll bar, a box 800 wide leaves 778, which is 97 columns of 8 pixels. Without
  // the sheet the padding would be missing from that sum. Coming last in the head at that moment,
  // these rules also win over earlier ones of equal weight.
  page.head.append(style);
}
