import { ReduceMotion, type WithTimingConfig } from "react-native-reanimated";
import { MOTION } from "./motion";

/** For `withTiming`. Who wants no motion sees the end at once. */
export function motion(speed: keyof typeof MOTION): WithTimingConfig {
  return { duration: MOTION[speed], reduceMotion: ReduceMotion.System };
}
