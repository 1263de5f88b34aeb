/*
 * Tests the message composer: how it restores a refused message without losing newer input, and
 * how it fits into a narrow pane. The first test holds the send request open, types and attaches
 * more, and then rejects it while a word is still being composed. The second measures the drawn
 * parts and looks for overlaps.
 */
import { appTest } from "./page-test.ts";

appTest(
  "what the host refuses comes back, in front of what was typed and attached since",
  async ({ page, daemon, address, expect }) => {
    await page.goto(address);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    const field = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
    const attach = async (name: string) => {
      // The wait is set up before the clicks, since the event would be missed if it came first.
      const chooser = page.waitForEvent("filechooser");
      await page.getByRole("button", { name: "Add attachment" }).click();
      await page.getByRole("menuitem", { name: "Upload file" }).click();
      await (await chooser).setFiles({ name, mimeType: "text/plain", buffer: Buffer.from("Hi") });
      await page.getByTestId("composer-file-attachment-pill").getByText(name, { exact: true }).waitFor();
    };
    await attach("first.txt");
    await field.fill("First");
    const refusal = Promise.withResolvers<void>();
    // The request to send waits for the promise; the others get undefined and go on as usual.
    daemon.host.faults.beforeRequest = ({ type }) =>
      type === "send_agent_message_request" ? refusal.promise : undefined;
    await field.press("Enter");
    // The field is emptied while the host has not answered yet, which leaves room for the next
    // message.
    await expect.poll(() => field.inputValue()).toBe("");
    await attach("second.txt");
    await field.fill("The ");
    // A composition, as input methods make it, needs the DevTools protocol. The caret stands after
    // the three letters, and the word is not committed when the refusal arrives.
    const keyboard = await page.context().newCDPSession(page);
    await keyboard.send("Input.imeSetComposition", { text: "sec", selectionStart: 3, selectionEnd: 3 });
    refusal.reject(new Error("Not now"));

    await page.getByRole("alert").getByText("Not now").waitFor();
    await expect.poll(() => field.inputValue()).toBe("First\nThe sec");
    // Who is composing a word goes on with it.
    await keyboard.send("Input.insertText", { text: "second" });
    expect(await field.inputValue()).toBe("First\nThe second");
    const files = page.getByTestId("composer-file-attachment-pill");
    await expect.poll(() => files.allInnerTexts()).toEqual(["first.txt\nTXT", "second.txt\nTXT"]);

    // What the app has put in or taken out can be undone, one step at a time.
    for (const before of ["First\nThe sec", "The sec", "The ", "", "First"]) {
      // The steps run backwards: the finished word, the text put in front, the composed letters,
      // the typed "The ", and last the emptying on send, which brings back "First".
      await page.keyboard.press("Control+z");
      expect(await field.inputValue()).toBe(before);
    }
  },
);

appTest("in the narrowest pane nothing in the composer lies over anything else", async ({ page, address, expect }) => {
  await page.setViewportSize({ width: 780, height: 700 });
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  const composer = page.getByTestId("message-input-root").filter({ visible: true });
  await composer.getByTestId("combined-model-selector").waitFor();
  await page.getByRole("button", { name: "Open Explorer sidebar" }).click();
  // The overlaps are not measured until the sidebar has squeezed the composer below 200 pixels.
  await expect.poll(async () => (await composer.boundingBox())!.width).toBeLessThan(200);
  const findOverlaps = () =>
    composer.locator("svg, [role=button] [dir=auto]").evaluateAll((parts) => {
      const boxes = parts
        // What there is no room for lies below what contains it, where it is cut off.
        .filter((part) => part.getBoundingClientRect().top < part.parentElement!.getBoundingClientRect().bottom)
        .map((part) => part.getBoundingClientRect());
      // Each pair is compared once, and two boxes overlap if they do so in both directions. Edges
      // that merely touch do not count: 0 to 10 and 10 to 20 lie side by side.
      return boxes.flatMap((one, index) =>
        boxes
          .slice(index + 1)
          .filter((other) => one.left < other.right && other.left < one.right)
          .filter((other) => one.top < other.bottom && other.top < one.bottom)
          .map((other) => [one, other]),
      );
    });
  await expect.poll(findOverlaps).toEqual([]);
});
