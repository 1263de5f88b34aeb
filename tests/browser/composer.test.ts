import { appTest } from "./page-test.ts";

appTest(
  "what the host refuses comes back, in front of what was typed and attached since",
  async ({ page, daemon, address, expect }) => {
    await page.goto(address);
    await page.getByRole("button", { name: /^newer-node/ }).click();
    const field = page.getByRole("textbox", { name: "Message agent..." }).filter({ visible: true });
    const attach = async (name: string) => {
      const chooser = page.waitForEvent("filechooser");
      await page.getByRole("button", { name: "Add attachment" }).click();
      await page.getByRole("menuitem", { name: "Upload file" }).click();
      await (await chooser).setFiles({ name, mimeType: "text/plain", buffer: Buffer.from("Hi") });
      await page.getByTestId("composer-file-attachment-pill").getByText(name, { exact: true }).waitFor();
    };
    await attach("first.txt");
    await field.fill("First");
    const refusal = Promise.withResolvers<void>();
    daemon.host.faults.beforeRequest = ({ type }) =>
      type === "send_agent_message_request" ? refusal.promise : undefined;
    await field.press("Enter");
    await expect.poll(() => field.inputValue()).toBe("");
    await attach("second.txt");
    await field.fill("Second");
    refusal.reject(new Error("Not now"));

    await page.getByRole("alert").getByText("Not now").waitFor();
    await expect.poll(() => field.inputValue()).toBe("First\nSecond");
    const files = page.getByTestId("composer-file-attachment-pill");
    expect(await files.allInnerTexts()).toEqual(["first.txt\nTXT", "second.txt\nTXT"]);
  },
);
