export { HostSettingsRedirect as default } from "@/shell/host-routes/host-redirects";
