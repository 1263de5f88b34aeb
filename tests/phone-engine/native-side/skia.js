// What a phone paints with. Nothing is painted: letters have a width, and that is all that can be asked of it.
const LETTER = 8;

/** Answers whatever is asked with another of its kind, but for what is known. */
function vague(known = {}) {
  return new Proxy(() => {}, {
    get: (_, name) => known[name] ?? (typeof name === "symbol" || name === "then" ? undefined : vague()),
    set: () => true,
    apply: () => vague(),
  });
}

const font = vague({ getTextWidth: (text) => text.length * LETTER });
const makeParagraph = (text) =>
  vague({
    getLineMetrics: () => [{ baseline: 12 }],
    getRectsForRange: (start, end) => [
      { x: start * LETTER, y: 0, width: (Math.min(end, text.length) - start) * LETTER, height: 16 },
    ],
  });
function makeBuilder() {
  let text = "";
  const builder = vague({
    pushStyle: () => builder,
    pop: () => builder,
    addText(more) {
      text += more;
      return builder;
    },
    build: () => makeParagraph(text),
  });
  return builder;
}

phone.modules.RNSkiaModule = {
  install() {
    Object.assign(globalThis, {
      SkiaApi: vague({
        Font: () => font,
        FontMgr: { System: () => vague({ countFamilies: () => 1, getFamilyName: () => "monospace" }) },
        ParagraphBuilder: { Make: makeBuilder },
      }),
      SkiaViewApi: vague(),
    });
    return true;
  },
};
