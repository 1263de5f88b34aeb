export { SchedulesRoute as default } from "@/shell/app-routes";
