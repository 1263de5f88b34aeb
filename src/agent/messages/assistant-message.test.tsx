import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { memo, type ComponentProps, type ReactNode } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import "@/i18n/i18n";
import "@/ui/register-themes";
import type { DaemonClient } from "@/client/daemon-client";
import { RequestNotSentError } from "@/client/errors";
import { AssistantMessage, type AssistantMessageProps } from "./assistant-message";
import { sessionStore } from "@/session/session-store";
import { AssistantFileLinkResolverProvider } from "./links/file-link-resolver";

const drawn = vi.hoisted(() => [] as string[]);

vi.mock("@/rich-text/markdown/markdown-renderer", async (importActual) => {
  const { MarkdownRenderer } = await importActual<typeof import("@/rich-text/markdown/markdown-renderer")>();
  return {
    MarkdownRenderer: memo((props: ComponentProps<typeof MarkdownRenderer>) => {
      drawn.push(props.text);
      return <MarkdownRenderer {...props} />;
    }),
  };
});

const workspaceRoot = "/w";
const onOpenWorkspaceFile =
  vi.fn<NonNullable<ComponentProps<typeof AssistantFileLinkResolverProvider>["onOpenWorkspaceFile"]>>();
const getDirectorySuggestions = vi.fn<DaemonClient["getDirectorySuggestions"]>();
const show = vi.fn<(content: ReactNode) => void>();
const readFile = vi.fn<DaemonClient["readFile"]>(async () => new Promise(() => {}));
const client = { getDirectorySuggestions, readFile } as unknown as DaemonClient;

beforeEach(() => {
  for (const mock of [onOpenWorkspaceFile, getDirectorySuggestions, show]) mock.mockReset();
  getDirectorySuggestions.mockImplementation(async ({ query }) => ({
    requestId: "r",
    directories: [],
    entries: query.includes("missing") ? [] : [{ path: `found/${query}`, kind: "file" }],
    error: null,
  }));
});

sessionStore.getState().initializeSession("s", client);
const queries = new QueryClient();

function Message({ root = workspaceRoot, ...props }: Partial<AssistantMessageProps> & { root?: string }) {
  return (
    <QueryClientProvider client={queries}>
      <AssistantFileLinkResolverProvider
        serverId="s"
        workspaceRoot={root}
        onOpenWorkspaceFile={onOpenWorkspaceFile}
        toast={{ show, copied: vi.fn<() => void>(), error: vi.fn<() => void>() }}
      >
        <AssistantMessage
          message=""
          phase="complete"
          occurrenceKey="a:1"
          workspaceRoot={root}
          serverId="s"
          client={client}
          {...props}
        />
      </AssistantFileLinkResolverProvider>
    </QueryClientProvider>
  );
}

const settle = async () => act(async () => vi.waitFor(() => expect(queries.isFetching()).toBe(0)));

async function press(name: string): Promise<string[]> {
  onOpenWorkspaceFile.mockClear();
  fireEvent.click(screen.getByRole("link", { name }));
  await settle();
  return onOpenWorkspaceFile.mock.calls.map(([{ path, lineStart }]) => `${path}:${lineStart}`);
}

test("a file that only the host can find is asked for once, and opens at each link's own line", async () => {
  render(<Message message={"`a/b.ts:3` and `a/b.ts:7`, [there](a/b.ts#L9), missing.py"} />);
  expect(getDirectorySuggestions).not.toHaveBeenCalled();
  expect(await press("a/b.ts:3")).toEqual(["/w/found/a/b.ts:3"]);
  expect(await press("a/b.ts:7")).toEqual(["/w/found/a/b.ts:7"]);
  expect(await press("there")).toEqual(["/w/a/b.ts:9"]);
  expect(getDirectorySuggestions).toHaveBeenCalledOnce();
  expect(await press("missing.py")).toEqual([]);
  getDirectorySuggestions.mockRejectedValueOnce(new RequestNotSentError("Transport not connected"));
  expect(await press("missing.py")).toEqual([]);
  expect(show.mock.calls.map(([message]) => message)).toEqual([
    "No file found for missing.py",
    "The host is not connected. Try again once it is back.",
  ]);
});

test("files are found by their own names, whatever markdown makes of them", async () => {
  render(<Message message={"[one](<my docs/größe.md>) [two](C:\\docs\\a.md) ![](<my docs/größe.png>)"} />);
  expect(await press("one")).toEqual(["/w/my docs/größe.md:undefined"]);
  expect(await press("two")).toEqual(["C:/docs/a.md:undefined"]);
  expect(readFile.mock.calls).toEqual([["/w", "my docs/größe.png"]]);
});

test.each(["https://a.test/", "docs/a.md"])("a picture that links to %s is one thing to press", async (href) => {
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  onTestFinished(() => open.mockRestore());
  render(<Message message={`[![Build](https://a.test/badge.png)](${href})`} />);
  const picture = screen.getByRole("img", { name: "Build" });
  expect([...screen.queryAllByRole("link"), ...screen.queryAllByRole("button")]).toHaveLength(1);
  // Else the page itself would follow the link.
  expect(fireEvent.click(picture)).toBe(false);
  await settle();
  // The page of the tests follows a link before the app hears of the press.
  const opened = open.mock.calls.filter(([, target]) => target === "_blank");
  expect([...opened, ...onOpenWorkspaceFile.mock.calls]).toHaveLength(1);
});

test("an answer that comes after the view has turned to another folder opens nothing", async () => {
  const { rerender } = render(<Message message="`late.ts`" />);
  fireEvent.click(screen.getByRole("link"));
  rerender(<Message message="`late.ts`" root="/other" />);
  await settle();
  expect(onOpenWorkspaceFile).not.toHaveBeenCalled();
  expect(show).not.toHaveBeenCalled();
});

test("code is a link where it names a file or an address, and nothing else", () => {
  const code = [
    "package.json",
    "console.log",
    "git status",
    " https://a.test ",
    "https://a.test b",
    "Makefile",
    "user.id",
    "www.b.org",
  ];
  render(<Message message={code.map((text) => `\`\` ${text} \`\``).join("\n")} />);
  expect(screen.getAllByRole("link").map(({ textContent }) => textContent?.trim())).toEqual([
    "package.json",
    "https://a.test",
    "www.b.org",
  ]);
});

test("what is drawn says which markdown it stands for", () => {
  const text = "## a\n\n3. b **c** _d_ ~~e~~ `f`\n\n| g |\n| -: |\n| h |\n\n> i\n\n- j";
  const { container } = render(<Message message={text} />);
  const tags = [...container.querySelectorAll("[data-ruvak-markdown-tag]")];
  const described = tags.map((element) => {
    const { ruvakMarkdownTag, ruvakMarkdownListStart = "", ruvakMarkdownAlign = "" } = (element as HTMLElement).dataset;
    return `${ruvakMarkdownTag}${ruvakMarkdownListStart}${ruvakMarkdownAlign}`;
  });
  expect(described.join(" ")).toBe(
    "h2 ol3 li strong em s code table thead tr thright tbody tr tdright blockquote p ul li",
  );
});

const notice = () => screen.queryByTestId("assistant-message-capped-notice")?.textContent;

test("a very long message is capped, and says so once it is complete", () => {
  const message = `${"a".repeat(31_999)}é!`;
  const { rerender } = render(<Message message={message} phase="streaming" />);
  expect(notice()).toBeUndefined();
  rerender(<Message message={message} />);
  expect(notice()).toBe("This message was capped (32002 bytes).");
  rerender(<Message message={message} renderFullContent />);
  expect(notice()).toBeUndefined();
  expect(screen.getByTestId("assistant-message").textContent).toBe(message);
});

test("a step of a message that streams in draws its last block, and no other", () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  const settled = "Some `code.ts` and *words*\n\n".repeat(199);
  const { rerender } = render(<Message message={settled} phase="streaming" />);
  const text = `${settled}The last block is **about to come`;
  rerender(<Message message={text} phase="streaming" />);
  drawn.length = 0;
  const steps: number[] = [];
  while (drawn.at(-1) !== text.slice(settled.length)) {
    const before = drawn.length;
    act(() => void vi.advanceTimersToNextTimer());
    steps.push(drawn.length - before);
  }
  // The first also draws the block before it, which was the last until then.
  expect([steps[0], Math.max(...steps.slice(1))]).toEqual([2, 1]);
  drawn.length = 0;
  rerender(<Message message={text} />);
  expect(drawn).toHaveLength(200);
  vi.useRealTimers();
});

/** What is drawn, whatever its classes are called. The newest words stand in a bare span, which changes no look. */
const readShape = ({ innerHTML }: HTMLElement) =>
  innerHTML.replaceAll(/<span>([^<]*)<\/span>/g, "$1").replaceAll(/ (?:class|id|data-testid)="[^"]*"/g, "");

/** Grows by a few letters at a time, and each time waits until all of them show. */
function* growMessage(text: string, { settledFirst = false } = {}) {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
  const listeners = new Set<() => void>();
  let grown = "";
  const message = {
    read: () => grown,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  const growing = <Message message={message} phase="streaming" />;
  const view = render(settledFirst ? <Message message="" /> : growing);
  view.rerender(growing);
  for (let length = 3; length < text.length + 3; length += 3) {
    grown = text.slice(0, length);
    act(() => {
      for (const tell of listeners) tell();
    });
    act(() => void vi.advanceTimersByTime(500));
    yield { grown, shape: readShape(view.container) };
  }
  // The agent has ended, and the message is yet to be settled.
  view.rerender(<Message message={message} />);
  yield { grown: null, shape: readShape(view.container) };
  view.rerender(<Message message={text} />);
  yield { grown: null, shape: readShape(view.container) };
  vi.useRealTimers();
}

test("a message that grows looks at each step like one that came whole, and reads its markdown only where it must", () => {
  const text = `Plain words, and **some that are bold, and long** and *more* of them. See example.com or README.md now.

- one *item* of a list
- \`code it is\` and words after it
  that go on; a snake_case_name

1. first [a link with words](https://a.test/b) and then some
2. Run this:
\`\`\`sh
npm install it
\`\`\`

| a | b c |
| - | - |
| d e | f g |

# A heading of words

[label]: https://b.test some words

The end 👩‍👩‍👧 of it, with [label] & a < b. Mail me@host.test today`;
  for (const { grown, shape } of growMessage(text)) {
    const whole = render(<Message message={grown ?? text} phase={grown === null ? "complete" : "streaming"} />);
    expect(shape).toBe(readShape(whole.container));
    whole.unmount();
  }

  // A conversation that is opened midway shows the message as a settled one at first.
  for (const settledFirst of [false, true]) {
    drawn.length = 0;
    const steps = [...growMessage("So many words, and none of them marks anything", { settledFirst })];
    expect(steps.length).toBeGreaterThan(15);
    expect(drawn.length).toBeLessThan(4);
  }
});

test("what a message says at its end of where links lead holds in all of it", async () => {
  const message = `See [the tests][1], [Tests][] and [a note][2].

\`\`\`
[the tests][1]

Last, with [tests].

[1]: https://one.test
[tests]: <https://two.test> "Two"
[2]: as said above`;
  const { container, rerender } = render(<Message message={message.replace("```\n", "")} />);
  const read = () =>
    [...container.querySelectorAll("a")].map((link) => `${link.textContent} ${link.getAttribute("href")}`);
  const all = ["the tests https://one.test", "Tests https://two.test"];
  expect(read()).toEqual([...all, all[0], "tests https://two.test"]);
  // An open piece of code takes in nothing that isn't its own.
  rerender(<Message message="```\n[a][1]" linkDefinitions="[1]: https://one.test" />);
  expect(container.textContent).not.toContain("one.test");
});

test("what is selected of an answer stays selected while the answer grows and ends", () => {
  const selection = getSelection()!;
  const { rerender } = render(<Message message="One **small** word" phase="streaming" />);
  const word = document.createTreeWalker(screen.getByTestId("assistant-message"), NodeFilter.SHOW_TEXT);
  while (word.nextNode()?.textContent?.trim() !== "word");
  selection.setBaseAndExtent(word.currentNode, 5, word.currentNode, 1);
  rerender(<Message message="One **small** word" />);
  const read = () => [selection.toString(), selection.anchorNode?.isConnected, selection.anchorOffset];
  expect([word.currentNode.isConnected, ...read()]).toEqual([false, "word", true, 5]);
  rerender(<Message message={"One **small** word, *and* more.\n\nThe end"} />);
  expect(read()).toEqual(["word", true, 5]);

  // A whole cell takes in nothing of the one before it.
  rerender(<Message message={"| a | cell |\n| - | - |"} phase="streaming" />);
  const cell = screen.getByText("cell").firstChild!;
  selection.setBaseAndExtent(cell, 0, cell, 4);
  rerender(<Message message={"| a | cell |\n| - | - |"} />);
  expect([cell.isConnected, selection.anchorNode?.textContent]).toEqual([false, "cell"]);
});
