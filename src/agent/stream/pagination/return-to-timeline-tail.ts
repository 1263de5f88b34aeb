interface ReturnToTail {
  /** Brings the newest page into the timeline. */
  fetchTail: () => Promise<unknown>;
  scrollToBottom: () => void;
  onError: () => void;
}

/** After a look at something long past, the newest entries are not held: they come first, and then the view goes there. */
export async function returnToTimelineTail({ fetchTail, scrollToBottom, onError }: ReturnToTail): Promise<void> {
  try {
    await fetchTail();
    scrollToBottom();
  } catch (error) {
    console.warn("Failed to return to the live timeline tail", error);
    onError();
  }
}
