import { once } from "node:events";
import { createServer, get, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test } from "vitest";
import { ServiceProxy } from "./service-proxy.ts";

test("a page that waits for news hears that the service listens, and when it is gone", async () => {
  const service = createServer((_request, response) => response.writeHead(200).flushHeaders());
  await once(service.listen(0, "localhost"), "listening");
  const proxy = new ServiceProxy();
  onTestFinished(async () => {
    service.close();
    await proxy.close();
  });
  const host = proxy.add("page.main.localhost", (service.address() as AddressInfo).port);
  const { port } = new URL(await proxy.describeUrl(host));
  const [answer] = (await once(get({ host: "127.0.0.1", port, headers: { host } }), "response")) as [IncomingMessage];
  const lost = once(answer.resume(), "end");
  service.closeAllConnections();
  await expect(lost).rejects.toThrow("aborted");
});
