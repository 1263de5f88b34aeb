export { HostWorkspaceIndexRoute as default } from "@/shell/host-routes/workspace-route";
