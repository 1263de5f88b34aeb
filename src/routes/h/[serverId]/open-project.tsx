export { HostOpenProjectRedirect as default } from "@/shell/host-routes/host-redirects";
