import type { InfiniteData } from "@tanstack/react-query";
import { AgentHistoryError, type AgentHistoryBatch } from "./agent-history";

interface Answer {
  data?: InfiniteData<AgentHistoryBatch> | undefined;
  error: Error | null;
  isError: boolean;
}

interface HistoryPages {
  fetchNextPage: () => Promise<Answer>;
  /** All pages that are there, each from where the one before it ends. */
  refetch: () => Promise<Answer>;
}

const isPlaceLost = (error: unknown) => error instanceof AgentHistoryError && error.isPlaceLost;

/** To ask again from a place that the host has forgotten leads nowhere. */
export const shouldAskAgain = (failures: number, error: Error): boolean => failures < 3 && !isPlaceLost(error);

/** Where a host has forgotten how far its list was read, what is there is read anew before it goes on. */
export async function loadMoreHistory({ fetchNextPage, refetch }: HistoryPages): Promise<void> {
  const { error, data } = await fetchNextPage();
  const isWithoutPage = isPlaceLost(error);
  if (!isWithoutPage && !data?.pages.at(-1)?.isPlaceLost) return;
  const { isError } = await refetch();
  if (isWithoutPage && !isError) await fetchNextPage();
}
