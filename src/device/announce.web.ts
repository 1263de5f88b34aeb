/** How long a region has to be there, and empty, before screen readers notice what comes into it. */
const UNTIL_HEARD_MS = 150;

let region: HTMLElement | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Within a closed tree, so that nothing that looks for a text in the page takes this one for what is to be seen. */
function makeRegion(): HTMLElement {
  const place = document.createElement("div");
  place.style.cssText =
    "position:fixed;width:1px;height:1px;overflow:hidden;clip-path:inset(50%);user-select:none;-webkit-user-select:none";
  const made = document.createElement("div");
  made.ariaLive = "polite";
  place.attachShadow({ mode: "closed" }).append(made);
  document.body.append(place);
  return made;
}

/** Has a screen reader say a text that need not be on screen. It waits until the reader has finished its sentence. */
export function announce(text: string): void {
  region ??= makeRegion();
  region.textContent = "";
  clearTimeout(timer);
  timer = setTimeout(() => region?.replaceChildren(text), UNTIL_HEARD_MS);
}
