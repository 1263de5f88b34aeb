/*
 * Checks how a provider gets its logo, from the choice of the source to the path that ends up in
 * the page. The logos of a host land in state that outlives a single call and that
 * `getProviderIcon` reads, so the first two tests send theirs before they ask. The last one
 * renders catalog icons, whose drawings arrive only after a first icon is mounted.
 */
import { render, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { replaceProviderSnapshotIcons } from "@/replica/providers/host-provider-icons";
import { Bot, PackagePlus } from "@/ui/icons";
import { ACP_PROVIDER_CATALOG } from "../catalog/acp-provider-catalog";
import { ClaudeIcon } from "./builtin-icons";
import { getProviderIcon } from "./get-provider-icon";
import { ACP_PROVIDER_ICON_NAMES } from "./provider-icon-names";

const square = '<svg viewBox="0 0 1 1"><path d="M0 0h1v1z"/></svg>';
const send = (serverId: string, icons: Record<string, string>) =>
  replaceProviderSnapshotIcons(
    serverId,
    Object.entries(icons).map(([provider, iconSvg]) => ({ provider, iconSvg })),
  );

function draw(id: string) {
  const Icon = getProviderIcon(id, "a");
  return render(<Icon size={20} color="red" />).container;
}

test("a host's own logo counts for that host, but never for a provider that the app knows", () => {
  // `constructor` is also a property of plain objects, so a careless lookup by name would find
  // something there. Its empty logo counts as none.
  send("a", { claude: square, cursor: square, kiro: square, mine: square, constructor: "" });
  expect(["claude", "kiro", "constructor", ""].map((id) => getProviderIcon(id, "a"))).toEqual([
    ClaudeIcon,
    PackagePlus,
    Bot,
    Bot,
  ]);
  const mine = getProviderIcon("mine", "a");
  expect(getProviderIcon("mine", "a")).toBe(mine);
  expect([getProviderIcon("mine"), getProviderIcon("mine", "b")]).toEqual([Bot, Bot]);
  expect(getProviderIcon("cursor", "a")).not.toBe(getProviderIcon("cursor", "b"));
  expect(getProviderIcon("cursor", "b")).toBe(getProviderIcon("cursor"));

  // The new set replaces the old one as a whole: `mine` has another text and so gets a new
  // component, while `cursor` is no longer in it and falls back to the catalog.
  send("a", { mine: square.replace("1z", "2z") });
  expect(getProviderIcon("mine", "a")).not.toBe(mine);
  expect(getProviderIcon("cursor", "a")).toBe(getProviderIcon("cursor"));
});

test("a host's logo is drawn from shapes alone, and a broken one harms nothing", () => {
  const report = vi.spyOn(console, "error").mockReturnValue();
  send("a", {
    odd: `<svg width="9" height="9" onload="alert(1)" style="background:url(http://x/)"><script>alert(1)</script>Text
      <image href="http://x/"/><foreignObject><img src="http://x/"/></foreignObject><use href="#root"/>
      <g fill="url(http://x/)"><rect id="root" fill="url(#a)" onclick="alert(1)"/><path d="boo"/></g>
      <mask id="me" mask="url(#me)"/><circle r="auto"/><path d="M0,0h1L1"/><polygon points="1-2 3"/></svg>`,
    broken: "<svg><path></svg>",
    page: "<html/>",
  });
  const odd = draw("odd");
  expect(odd.innerHTML).not.toMatch(/http|alert|script|image|foreign|use|Text|boo|id="root"/);
  // These would end the app on a phone.
  expect(odd.innerHTML).not.toMatch(/auto|mask="/);
  // `L` needs two numbers and finds one, so the path ends before it: `M0,0h1L1` becomes `M0 0 h1`.
  expect(odd.querySelector("path[d]")!.getAttribute("d")).toBe("M0 0 h1");
  expect(odd.querySelector("polygon")!.getAttribute("points")).toBe("1 -2");
  expect(odd.querySelector("svg")!.getAttribute("viewBox")).toBe("0 0 9 9");
  // Ids and the references to them get the same prefix, so they still match after the rewriting.
  expect(odd.querySelector("rect")!.getAttribute("fill")).toMatch(/^url\(#\w+a\)$/);
  for (const id of ["broken", "page"])
    expect(draw(id).innerHTML).toBe(render(<Bot size={20} color="red" />).container.innerHTML);
  report.mockRestore();
});

test("the catalog has a drawing for each name, and brings it when it is shown", async () => {
  const drawn = ACP_PROVIDER_CATALOG.filter(({ iconSvg }) => iconSvg).map(({ id }) => id);
  // The order has to agree as well, and the count changes with each entry added to the catalog.
  expect([ACP_PROVIDER_CATALOG.length, drawn]).toEqual([38, [...ACP_PROVIDER_ICON_NAMES]]);
  const pinned = /^(@?[^@]+@|[^=]+==)\d/;
  const isOutdated = ({ version, command }: (typeof ACP_PROVIDER_CATALOG)[number]) =>
    command.some((part) => pinned.test(part) && !part.endsWith(version));
  expect(ACP_PROVIDER_CATALOG.filter(isOutdated)).toEqual([]);
  for (const name of [...ACP_PROVIDER_ICON_NAMES, "agy"]) {
    const Icon = getProviderIcon(name);
    const { container } = render(<Icon size={16} color="red" />);
    // Until the drawings are fetched there is no path, so the query throws and `waitFor` tries
    // again.
    await waitFor(() => expect(container.querySelector("path")!.getAttribute("d")).toMatch(/^m/i));
  }
});
