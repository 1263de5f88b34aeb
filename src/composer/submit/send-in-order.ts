import type { EncodeImages } from "@/session/sending/settle-message";

/**
 * Sends messages one after another, for each stands in the conversation at once: a short one would else overtake one with
 * large images. The last step before the line is reading the images, so that is where a message waits for those before it.
 */
export function createSendInOrder(encodeImages: EncodeImages) {
  let previous: Promise<unknown> = Promise.resolve();
  return function sendInOrder<Result>(send: (encodeInTurn: EncodeImages) => Promise<Result>): Promise<Result> {
    const before = previous;
    const sending = send(async (images) => {
      const encoded = await encodeImages(images);
      await before;
      return encoded;
    });
    previous = sending.catch(() => {});
    return sending;
  };
}
