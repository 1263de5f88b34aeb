export { FirstLightScreen as default } from "@/screens/first-light/first-light-screen";
