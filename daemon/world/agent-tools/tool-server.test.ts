import { afterAll, expect, test } from "vitest";
import { ToolServer } from "./tool-server.ts";

const server = new ToolServer();
afterAll(() => server.close());

test("an agent finds the browser tools at its own address, and uses them until they are taken away", async () => {
  const { url, end } = await server.offer({
    folder: import.meta.dirname,
    disabledTools: ["browser_evaluate"],
    useBrowser: ({ command, args }) =>
      command === "screenshot" ? Promise.reject(new Error("No window.")) : Promise.resolve({ command, args }),
  });
  const ask = async (method: string, params?: object, to = url) => {
    const response = await fetch(to, {
      method: "POST",
      body: JSON.stringify({ jsonrpc: "2.0", id: 1, method, params }),
    });
    return response.ok ? (await response.json()).result : response.status;
  };
  const call = (name: string, given: object) => ask("tools/call", { name, arguments: given });
  expect(await ask("initialize", { protocolVersion: "2025-03-26" })).toMatchObject({ protocolVersion: "2025-03-26" });
  const { tools } = await ask("tools/list");
  expect(tools).toContainEqual(
    expect.objectContaining({ name: "browser_new_tab", inputSchema: expect.objectContaining({ type: "object" }) }),
  );
  const opened = await call("browser_new_tab", { url: "localhost:5173" });
  expect(JSON.parse(opened.content[0].text)).toEqual({ command: "new_tab", args: { url: "localhost:5173" } });
  const listed = await ask("tools/call", { name: "browser_list_tabs" }); // Some leave out empty arguments.
  expect(JSON.parse(listed.content[0].text)).toMatchObject({ command: "list_tabs" });
  expect(await call("browser_screenshot", { browserId: "b" })).toMatchObject({ isError: true });
  expect(JSON.stringify(tools)).not.toContain("browser_evaluate");
  expect(await call("browser_evaluate", { browserId: "b", expression: "1" })).toMatchObject({ isError: true });
  expect(await call("browser_upload", { browserId: "b", filePaths: ["/etc/passwd"] })).toMatchObject({ isError: true });
  expect(await ask("tools/list", {}, new URL("/other", url).href)).toBe(404);
  end();
  expect(await ask("tools/list")).toBe(404);
});
