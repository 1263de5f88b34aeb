import { BottomSheetModal, type BottomSheetModalProps } from "@gorhom/bottom-sheet";
import {
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
  type ReactNode,
  type Ref,
  type RefObject,
} from "react";
import { useSharedValue } from "react-native-reanimated";
import { useStore } from "zustand";
import { createStore, type StoreApi } from "zustand/vanilla";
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

/**
 * Replaces the kit's own spring, which says when it is at rest by options that the animation library no longer reads.
 * It ended so late that a sheet long out of sight still kept every press to itself.
 */
const spring = { damping: 500, stiffness: 2000, mass: 3, overshootClamping: true, energyThreshold: 1e-5 };

/** The kit's modal sheet. While it is closed nothing of it exists. */
export function IsolatedBottomSheetModal({ ref, onDismiss, ...sheet }: IsolatedBottomSheetModalProps) {
  const [isPresented, setPresented] = useState(false);
  const kit = useRef<BottomSheetModal>(null);
  /** From -1, below the window, to the number of the height that it has. */
  const heightIndex = useSharedValue(-1);
  const settle = useStableEvent(() => {
    setPresented(false);
    onDismiss?.();
  });
  const dismiss = useStableEvent(() => {
    kit.current?.dismiss();
    // A sheet that has not moved yet takes itself for closed: the kit would let it come up after all.
    if (heightIndex.get() === -1) settle();
  });
  useImperativeHandle(ref, () => {
    const present = () => {
      heightIndex.set(-1);
      setPresented(true);
    };
    return { present, dismiss };
  }, [dismiss, heightIndex]);
  if (!isPresented) return null;
  return <PresentedSheet {...sheet} ref={kit} animatedIndex={heightIndex} dismiss={dismiss} onDismiss={settle} />;
}

interface PresentedSheetProps extends Omit<IsolatedBottomSheetModalProps, "ref"> {
  ref: RefObject<BottomSheetModal | null>;
  dismiss: () => void;
}

function PresentedSheet({
  ref,
  presentation = "push",
  contextBridge,
  dismiss,
  onChange,
  onDismiss,
  label,
  children,
  ...sheet
}: PresentedSheetProps) {
  // Escape does what drawing it down does.
  const { enablePanDownToClose: isClosable = true } = sheet;
  // Stable, so that it reads the current `isClosable`: the kit draws its content a moment late, and an older handler
  // could still close what must stay open by now.
  const closeByKey = useStableEvent(() => {
    if (isClosable) dismiss();
  });
  const content = useContentAtOnce(contextBridge ? contextBridge(children) : children);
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
        animationConfigs={spring}
        {...sheet}
        ref={ref}
        enableDismissOnClose
        stackBehavior={presentation}
        // A sheet that goes because the window has become wide still reports that it closed: no user did that.
        onChange={(...change) => isMounted.current && onChange?.(...change)}
        onDismiss={() => isMounted.current && onDismiss?.()}
      >
        <BottomSheetScope label={label} onClose={closeByKey}>
          {content}
        </BottomSheetScope>
      </BottomSheetModal>
    </SheetHost>
  );
}

type Content = StoreApi<{ content: ReactNode }>;

/**
 * Takes the content past the kit, which would draw it a moment late: an Enter right after the last letter would still find
 * the text without it.
 */
function useContentAtOnce(content: ReactNode): ReactNode {
  const [store] = useState<Content>(() => createStore(() => ({ content })));
  const [outlet] = useState(() => <Outlet store={store} />);
  useLayoutEffect(() => store.setState({ content }), [store, content]);
  return outlet;
}

const Outlet = ({ store }: { store: Content }) => useStore(store, (state) => state.content);
