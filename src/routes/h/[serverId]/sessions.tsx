export { HostSessionsRoute as default } from "@/shell/host-routes/host-redirects";
