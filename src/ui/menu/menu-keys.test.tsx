import { expect, test } from "vitest";
import { moveInMenu } from "./menu-keys";

test("a menu that holds buttons instead of rows can be gone through, and a form in it keeps its keys", () => {
  const menu = { presentation: "popover", path: [], closeSub() {} } as const;
  const press = (key: string) => moveInMenu(document.body, menu, new KeyboardEvent("keydown", { key }));
  document.body.innerHTML =
    '<div role="menu" tabindex="-1"><button>a</button><button disabled>b</button><button>c</button></div>';
  document.querySelector<HTMLElement>("div")!.focus();
  const visited = ["ArrowDown", "ArrowDown", "ArrowDown", "ArrowUp"].map((key) => {
    press(key);
    return document.activeElement?.textContent;
  });
  expect(visited).toEqual(["a", "c", "a", "c"]);

  document.body.innerHTML = '<div role="menu"><textarea></textarea><button>Send</button></div>';
  document.querySelector("textarea")!.focus();
  expect(press("ArrowDown")).toBe(false);
  expect(document.activeElement?.tagName).toBe("TEXTAREA");
});
