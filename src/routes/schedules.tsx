export { SchedulesRoute as default } from "@/shell/schedules-route";
