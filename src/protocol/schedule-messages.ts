/*
 * Defines the messages by which a client manages schedules and the daemon answers, as zod schemas
 * built with request and response. Each request type has a partner whose type ends in "/response".
 * Requests about an existing schedule carry its id. Answers carry a schedule, with or without its
 * runs, a list, or the id, and an error field beside it. Two tuples at the end hand the schemas on
 * to the session unions.
 */
import { z } from "zod";
import { request, response } from "./message.ts";
import { recordList } from "./record-list.ts";
import {
  ScheduleCadenceSchema,
  ScheduleCreateTargetSchema,
  ScheduleNewAgentConfigPatchSchema,
  ScheduleRunSchema,
  ScheduleSummarySchema,
  StoredScheduleSchema,
} from "./schedule-records.ts";

/**
 * Passed as a shorthand property, so the constant's name is also the field's name in the messages.
 */
const scheduleId = z.string();
/**
 * Nullable but not optional: an answer without an error has to say so with null.
 */
const error = z.string().nullable();
const summaryAnswer = { schedule: ScheduleSummarySchema.nullable(), error };
/**
 * Unlike the summary answer, this one brings the schedule's runs along.
 */
const storedAnswer = { schedule: StoredScheduleSchema.nullable(), error };

/**
 * Optional fields here may be absent but not null, unlike in the update request.
 */
export const ScheduleCreateRequestSchema = request("schedule/create", {
  prompt: z.string().min(1),
  name: z.string().optional(),
  cadence: ScheduleCadenceSchema,
  target: ScheduleCreateTargetSchema,
  maxRuns: z.int().min(1).optional(),
  expiresAt: z.string().optional(),
  /** The first run starts at once. */
  runOnCreate: z.boolean().optional(),
});
export const ScheduleCreateResponseSchema = response("schedule/create/response", summaryAnswer);

export const ScheduleListRequestSchema = request("schedule/list");
export const ScheduleListResponseSchema = response("schedule/list/response", {
  schedules: recordList(ScheduleSummarySchema),
  error,
});

export const ScheduleInspectRequestSchema = request("schedule/inspect", { scheduleId });
export const ScheduleInspectResponseSchema = response("schedule/inspect/response", storedAnswer);

export const ScheduleLogsRequestSchema = request("schedule/logs", { scheduleId });
export const ScheduleLogsResponseSchema = response("schedule/logs/response", {
  runs: recordList(ScheduleRunSchema),
  error,
});

export const SchedulePauseRequestSchema = request("schedule/pause", { scheduleId });
export const SchedulePauseResponseSchema = response("schedule/pause/response", summaryAnswer);

export const ScheduleResumeRequestSchema = request("schedule/resume", { scheduleId });
export const ScheduleResumeResponseSchema = response("schedule/resume/response", summaryAnswer);

export const ScheduleDeleteRequestSchema = request("schedule/delete", { scheduleId });
/**
 * The id is required even when there is an error.
 */
export const ScheduleDeleteResponseSchema = response("schedule/delete/response", { scheduleId, error });

export const ScheduleRunOnceRequestSchema = request("schedule/run-once", { scheduleId });
export const ScheduleRunOnceResponseSchema = response("schedule/run-once/response", storedAnswer);

/** A null clears the value, an absent field keeps it. */
export const ScheduleUpdateRequestSchema = request("schedule/update", {
  scheduleId,
  name: z.string().nullish(),
  prompt: z.string().min(1).optional(),
  cadence: ScheduleCadenceSchema.optional(),
  newAgentConfig: ScheduleNewAgentConfigPatchSchema.optional(),
  maxRuns: z.int().min(1).nullish(),
  expiresAt: z.string().nullish(),
});
export const ScheduleUpdateResponseSchema = response("schedule/update/response", storedAnswer);

/**
 * A request that is declared above but not listed here is no part of the session's inbound union.
 */
export const scheduleInboundMessages = [
  ScheduleCreateRequestSchema,
  ScheduleListRequestSchema,
  ScheduleInspectRequestSchema,
  ScheduleLogsRequestSchema,
  SchedulePauseRequestSchema,
  ScheduleResumeRequestSchema,
  ScheduleDeleteRequestSchema,
  ScheduleRunOnceRequestSchema,
  ScheduleUpdateRequestSchema,
] as const;

/**
 * Kept in the same order as the requests.
 */
export const scheduleOutboundMessages = [
  ScheduleCreateResponseSchema,
  ScheduleListResponseSchema,
  ScheduleInspectResponseSchema,
  ScheduleLogsResponseSchema,
  SchedulePauseResponseSchema,
  ScheduleResumeResponseSchema,
  ScheduleDeleteResponseSchema,
  ScheduleRunOnceResponseSchema,
  ScheduleUpdateResponseSchema,
] as const;
