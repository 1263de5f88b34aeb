/*
 * Selects drawn markdown, fires a copy event and checks the plain text and the HTML put on the
 * clipboard.
 */
import { expect, test, vi } from "vitest";
import { installMarkdownCopy } from "./copy-selection";

test("lines that are seen are copied as lines", async () => {
  const question = "<div>Who\nis it?</div>";
  const answer = `<div data-ruvak-markdown-tag="p">Name: a<span>\n</span>Age: 3</div>`;
  const list = `<div data-ruvak-markdown-tag="ul"><div data-ruvak-markdown-tag="li">b\nc</div></div>`;
  // The selection ends before "d", so the cloned table has no words and is removed from the inside
  // out.
  const table = `<div data-ruvak-markdown-tag="table"><div data-ruvak-markdown-tag="tr"><p>d</p></div></div>`;
  document.body.innerHTML = question + answer + list + table;
  const stop = installMarkdownCopy();
  // As three clicks do, it ends where the next text begins.
  getSelection()!.setBaseAndExtent(document.body, 0, document.querySelector("p")!.firstChild!, 0);
  document.dispatchEvent(new Event("selectionchange"));
  const setData = vi.fn<(type: string, text: string) => void>();
  // The selection change starts an asynchronous import of the writer. Copy events set no data
  // until it is there, so the event is sent again on each try.
  await vi.waitFor(() => {
    document.dispatchEvent(Object.assign(new Event("copy"), { clipboardData: { setData } }));
    expect(setData).toHaveBeenCalledWith("text/plain", "Who\nis it?\n\nName: a\nAge: 3\n\n- b\n  c");
  });
  expect(setData.mock.calls[0]?.[1]).toContain("<p>Name: a<br>Age: 3</p>");
  stop();
});
