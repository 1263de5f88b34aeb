/*
 * Builds small pages as HTML, moves the focus into a bare `div` or `p` that plays the overlay, and
 * checks where it is after the returned function has run. The origin is read while the opener
 * still has the focus, since neighbours and outer origins are worked out from that. A
 * MutationObserver notices removed and added elements only after the running code, so tests that
 * depend on it poll.
 */
import { expect, test } from "vitest";
import { focusOrigin, moveFocusInto } from "./focus-return";

const rows = (...names: string[]) =>
  names.map((name) => `<li><button>${name}</button><button>${name}'s menu</button></li>`);

function setup() {
  document.body.innerHTML = `<ul>${rows("one", "two", "three").join("")}</ul><button>New</button><div tabindex="-1"></div>`;
  // The last control of the list: "New" follows it directly in tab order, but is three steps up
  // against two for the controls of row two, so it ranks behind them.
  const trigger = [...document.querySelectorAll("button")].find(({ textContent }) => textContent === "three's menu")!;
  trigger.focus();
  const giveBack = moveFocusInto(document.querySelector("div")!, focusOrigin());
  return { row: trigger.closest("li")!, giveBack };
}

test("after a menu that took its own row away the focus is on the nearest row, and not beyond the list", () => {
  const { row, giveBack } = setup();
  row.remove();
  giveBack();
  expect(document.activeElement?.textContent).toBe("two's menu");
});

test("so it is when the row goes only later", async () => {
  const { row, giveBack } = setup();
  giveBack();
  expect(document.activeElement?.textContent).toBe("three's menu");
  row.remove();
  await expect.poll(() => document.activeElement?.textContent).toBe("two's menu");
});

const menu = (screen: string) => `<main><button id="menu">${screen}</button></main>`;

test("where a choice leads to another screen, its button for the same has the focus, also when it comes late", async () => {
  document.body.innerHTML = `${menu("one")}<div tabindex="-1"></div>`;
  document.querySelector("button")!.focus();
  const giveBack = moveFocusInto(document.querySelector("div")!, focusOrigin());
  document.querySelector("main")!.remove();
  giveBack();
  // With its opener gone nothing took the focus, and the overlay still holds it. A later look acts
  // only while the focus is on the body.
  document.querySelector<HTMLElement>("div")!.blur();
  document.body.insertAdjacentHTML("beforeend", menu("two"));
  await expect.poll(() => document.activeElement?.textContent).toBe("two");
});

test.each([
  [
    "so it has where the screen before is only hidden once it has the focus",
    (before: HTMLElement) => before.blur(),
    "menu",
  ],
  [
    "but a field of the next screen keeps the focus that it takes",
    () => document.querySelector("input")!.focus(),
    "field",
  ],
])("%s", (_name, leave, focused) => {
  document.body.innerHTML = `${menu("one")}<div tabindex="-1"></div>`;
  const before = document.querySelector("button")!;
  before.focus();
  moveFocusInto(document.querySelector("div")!, focusOrigin())();
  document.body.insertAdjacentHTML("beforeend", `${menu("two")}<input id="field" />`);
  before.checkVisibility = () => false;
  // The old button comes first among the elements with this id and would take the focus again; a
  // hidden one could not.
  before.focus = () => {};
  const taken: string[] = [];
  document.addEventListener("focusin", ({ target }) => taken.push((target as HTMLElement).id));
  // Nothing is awaited after this: the focusout event itself has to bring the answer, before the
  // observer runs.
  leave(before);
  expect(taken).toEqual([focused]);
});

test("a dialog that opens in the place of another leads back to where that was opened, not to what stands beside it", () => {
  document.body.innerHTML = `<button>Opener</button><button>Other</button><div tabindex="-1"><input /></div><p tabindex="-1"></p>`;
  const [first, second] = [document.querySelector("div")!, document.querySelector("p")!];
  document.querySelector("button")!.focus();
  const leaveFirst = moveFocusInto(first, focusOrigin(), undefined, false);
  document.querySelector("input")!.focus();
  // Taken while the first overlay is registered and holds the input, so it links to the opener's
  // origin. That is tried before the input's neighbours, of which "Other" comes first.
  const origin = focusOrigin();
  first.remove();
  leaveFirst();
  moveFocusInto(second, origin)();
  expect(document.activeElement?.textContent).toBe("Opener");
});
