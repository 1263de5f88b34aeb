export { SessionsRoute as default } from "@/shell/sessions-route";
