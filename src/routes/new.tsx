export { NewWorkspaceScreenRoute as default } from "@/shell/new-workspace-screen-route";
