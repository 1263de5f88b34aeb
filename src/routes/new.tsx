export { NewWorkspaceScreenRoute as default } from "@/shell/app-routes";
