export { DesktopSidebar } from "@/sidebar/frame/desktop-sidebar";
export { MobileSidebar } from "@/sidebar/frame/mobile-sidebar";
export { ShellCompanions } from "./shell-companions";
