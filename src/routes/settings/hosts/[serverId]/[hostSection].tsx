export { HostSectionScreen as default } from "@/screens/host-settings/host-section-screen";
