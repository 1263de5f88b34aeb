import { expect, test } from "vitest";
import { createDeferred } from "@/base/deferred";
import { createSendInOrder } from "./send-in-order";

test("a short message waits for the large one before it, whatever becomes of that", async () => {
  const images = createDeferred();
  const sent: string[] = [];
  const sendInOrder = createSendInOrder(async ([image]) => {
    if (image) await images.promise;
    return undefined;
  });
  const send = (text: string, isLarge: boolean) =>
    sendInOrder(async (encode) => {
      await encode(isLarge ? [{} as Parameters<typeof encode>[0][0]] : []);
      sent.push(text);
      if (isLarge) throw new Error("Refused");
    });
  const large = send("large", true);
  const short = send("short", false);
  await Promise.resolve();
  expect(sent).toEqual([]);
  images.resolve();
  await expect(large).rejects.toThrow("Refused");
  await short;
  expect(sent).toEqual(["large", "short"]);
});
