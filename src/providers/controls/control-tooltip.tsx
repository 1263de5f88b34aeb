import type { ReactElement, ReactNode, Ref } from "react";
import type { HostInstance, PressableProps } from "react-native";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";

interface Props {
  /** What the control does. */
  hint: ReactNode;
  children: ReactElement<Pick<PressableProps, "onPress"> & { ref?: Ref<HostInstance> }>;
}

/** Names a control of the toolbar for the pointer. */
export function ControlTooltip({ hint, children }: Props) {
  return (
    <Tooltip delayDuration={0}>
      <TooltipTrigger asChild>{children}</TooltipTrigger>
      <TooltipContent side="top" offset={8}>
        {hint}
      </TooltipContent>
    </Tooltip>
  );
}
