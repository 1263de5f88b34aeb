export { HostOpenProjectRoute as default } from "@/shell/host-routes/host-redirects";
