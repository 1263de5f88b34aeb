export { PairScanScreen as default } from "@/screens/hosts/pair-scan/pair-scan-screen";
