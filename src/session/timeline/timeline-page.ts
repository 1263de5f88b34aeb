import type { z } from "zod";
import type { FetchAgentTimelineResponseMessageSchema } from "../../protocol/timeline-messages.ts";

/** A fetched part of an agent's timeline. */
export type TimelinePage = z.infer<typeof FetchAgentTimelineResponseMessageSchema>["payload"];
