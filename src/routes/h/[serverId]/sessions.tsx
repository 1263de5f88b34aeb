export { HostSessionsRedirect as default } from "@/shell/host-routes/host-redirects";
