export { requireOptionalNativeModule } from "expo";
