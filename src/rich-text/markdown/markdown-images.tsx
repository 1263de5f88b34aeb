import { useEffect, useState, type ReactNode } from "react";
import { Image, Pressable, Text, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { followMarkdownLink, type OnMarkdownLinkPress } from "./follow-markdown-link";
import { resolveInlineImageSize, scaleToFlow, type ImageSize } from "./image-size";
import type { MarkdownImagePart } from "./split-htmlish-markdown";

type Measured = Pick<MarkdownImagePart, "src" | "width" | "height">;

/** What is known of an image whose text does not give both of its sides. */
function useNaturalImageDimensions({ src, width, height }: Measured) {
  const [natural, setNatural] = useState<ImageSize | null>(null);
  const [failed, setFailed] = useState(false);
  useEffect(() => {
    setNatural(null);
    setFailed(false);
    if (width && height) return;
    let isCurrent = true;
    Image.getSize(
      src,
      (naturalWidth, naturalHeight) => {
        if (isCurrent) setNatural({ width: naturalWidth, height: naturalHeight });
      },
      () => {
        if (isCurrent) setFailed(true);
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [src, width, height]);
  return { natural, failed, setFailed: () => setFailed(true) };
}

interface LinkBoxProps {
  href: string | undefined;
  onLinkPress: OnMarkdownLinkPress | undefined;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Around an image; without an address it is a mere box. */
export function MarkdownLinkBox({ href, onLinkPress, style, children }: LinkBoxProps) {
  if (!href) return <View style={style}>{children}</View>;
  return (
    <Pressable accessibilityRole="link" onPress={() => followMarkdownLink(href, onLinkPress)} style={style}>
      {children}
    </Pressable>
  );
}

interface PictureProps {
  src: string;
  alt: string;
  size: ImageSize;
  onError?: () => void;
}

/** Keeps its proportions where the screen is narrower than it. */
function Picture({ src, alt, size: { width, height }, onError }: PictureProps) {
  return (
    <Image
      source={{ uri: src }}
      accessibilityLabel={alt || undefined}
      resizeMode="contain"
      onError={onError}
      style={[styles.picture, inlineDynamicStyle({ width, aspectRatio: width / height })]}
    />
  );
}

interface PartProps {
  part: MarkdownImagePart;
  onLinkPress: OnMarkdownLinkPress | undefined;
}

export function MarkdownInlineImage({ part, onLinkPress }: PartProps) {
  const { natural } = useNaturalImageDimensions(part);
  return (
    <MarkdownLinkBox href={part.href} onLinkPress={onLinkPress} style={styles.inline}>
      <Picture src={part.src} alt={part.alt} size={resolveInlineImageSize({ explicit: part, natural })} />
    </MarkdownLinkBox>
  );
}

/** Beside a text. */
export function MarkdownFlowImage({ part, onLinkPress }: PartProps) {
  const { natural, failed, setFailed } = useNaturalImageDimensions(part);
  if (failed) return part.alt ? <Text style={styles.label}>{part.alt}</Text> : null;
  const size = scaleToFlow(resolveInlineImageSize({ explicit: part, natural }));
  return (
    <MarkdownLinkBox href={part.href} onLinkPress={onLinkPress}>
      <Picture src={part.src} alt={part.alt} size={size} onError={setFailed} />
    </MarkdownLinkBox>
  );
}

const ALLOWED_IMAGES = ["https://", "http://", "data:image/"];

interface ImageProps {
  src: string;
  alt: string;
  /** The beginnings of the addresses that may be loaded. */
  allowed: readonly string[] | undefined;
  style: StyleProp<ViewStyle>;
}

/** An image of markdown's own; its words take its place where it cannot be shown. */
export function MarkdownImage({ src, alt, allowed = ALLOWED_IMAGES, style }: ImageProps) {
  const isAllowed = allowed.some((beginning) => src.toLowerCase().startsWith(beginning));
  if (!isAllowed) return alt ? <Text style={styles.label}>{alt}</Text> : null;
  return <AllowedImage src={src} alt={alt} style={style} />;
}

function AllowedImage({ src, alt, style }: Omit<ImageProps, "allowed">) {
  const { natural, failed } = useNaturalImageDimensions({ src });
  if (failed) return alt ? <Text style={styles.label}>{alt}</Text> : null;
  return (
    <View style={[style, styles.own]}>
      <Picture src={src} alt={alt} size={resolveInlineImageSize({ explicit: {}, natural })} />
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  picture: { maxWidth: "100%" },
  inline: { alignItems: "flex-start", marginBottom: spacing[1] },
  own: { maxWidth: "100%", overflow: "hidden" },
  label: {
    fontSize: 10,
    lineHeight: 14,
    color: colors.foregroundMuted,
    backgroundColor: colors.surface2,
    borderRadius: borderRadius.sm,
    paddingHorizontal: spacing[1],
  },
}));
