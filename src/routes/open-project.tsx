export { OpenProjectRoute as default } from "@/shell/app-routes";
