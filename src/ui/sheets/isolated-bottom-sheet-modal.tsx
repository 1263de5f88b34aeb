import { BottomSheetModal, type BottomSheetModalProps } from "@gorhom/bottom-sheet";
import { useEffect, useImperativeHandle, useRef, useState, type ReactNode, type Ref, type RefObject } from "react";
import { useStableEvent } from "../use-stable-event";
import { BottomSheetScope } from "./bottom-sheet-scope";
import type { SheetController } from "./bottom-sheet-visibility";
import { SheetHost } from "./sheet-host";
import { unspoken } from "./sheet-look";

export interface IsolatedBottomSheetModalProps extends Omit<
  BottomSheetModalProps,
  "ref" | "children" | "stackBehavior" | "enableDismissOnClose"
> {
  ref?: Ref<SheetController>;
  /** How it stacks on a sheet that is already open. */
  presentation?: BottomSheetModalProps["stackBehavior"];
  /** Puts the providers around the content that it needs: on phones it is drawn outside of the caller's tree. */
  contextBridge?: ((content: ReactNode) => ReactNode) | null;
  /** Names the sheet for assistive technology. */
  label?: string;
  children: ReactNode;
}

/** The kit's modal sheet. While it is closed nothing of it exists. */
export function IsolatedBottomSheetModal({ ref, onAnimate, onDismiss, ...sheet }: IsolatedBottomSheetModalProps) {
  const [isPresented, setPresented] = useState(false);
  const kit = useRef<BottomSheetModal>(null);
  const isOnItsWay = useRef(false);
  const settle = useStableEvent(() => {
    setPresented(false);
    onDismiss?.();
  });
  useImperativeHandle(
    ref,
    () => ({
      present: () => {
        isOnItsWay.current = false;
        setPresented(true);
      },
      // Until its sheet moves, the kit would lose the order to dismiss it.
      dismiss: () => (isOnItsWay.current ? kit.current?.dismiss() : settle()),
    }),
    [settle],
  );
  if (!isPresented) return null;
  return (
    <PresentedSheet
      {...sheet}
      ref={kit}
      onAnimate={(...move) => {
        isOnItsWay.current = true;
        onAnimate?.(...move);
      }}
      onDismiss={settle}
    />
  );
}

interface PresentedSheetProps extends Omit<IsolatedBottomSheetModalProps, "ref"> {
  ref: RefObject<BottomSheetModal | null>;
}

function PresentedSheet({
  ref,
  presentation = "push",
  contextBridge,
  onChange,
  onDismiss,
  label,
  children,
  ...sheet
}: PresentedSheetProps) {
  const isMounted = useRef(true);
  useEffect(() => {
    isMounted.current = true;
    ref.current?.present();
    return () => {
      isMounted.current = false;
    };
  }, [ref]);
  return (
    <SheetHost>
      <BottomSheetModal
        {...unspoken}
        {...sheet}
        ref={ref}
        enableDismissOnClose
        stackBehavior={presentation}
        // A sheet that goes because the window has become wide still reports that it closed: no user did that.
        onChange={(...change) => isMounted.current && onChange?.(...change)}
        onDismiss={() => isMounted.current && onDismiss?.()}
      >
        <BottomSheetScope label={label}>{contextBridge ? contextBridge(children) : children}</BottomSheetScope>
      </BottomSheetModal>
    </SheetHost>
  );
}
