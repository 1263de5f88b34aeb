/*
 * Describes the keyboard's height and motion as values for reading.
 */
import type { SharedValue } from "../animation";

export interface KeyboardFrame {
  height: Pick<SharedValue<number>, "get">;
  isMoving: Pick<SharedValue<boolean>, "get">;
}
