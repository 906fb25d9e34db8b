// Paints a resolved component tree on a 2D canvas. All lengths are in pixels.
import { number, type ResolvedUINode } from '#content/definitions/ui/uiResolution.ts';
import { clamp } from '#core/math.ts';
import { FONT_SIZES, spacing, TONE_COLORS } from './componentStyle.ts';

/**
 * An unknown or absent size falls back to this. One line of text then takes 18 + 6 = 24 pixels.
 */
const DEFAULT_FONT_SIZE = 18;
const LINE_GAP = 6;
const TEXT_INSET = 6;
const BAR_HEIGHT = 20;
const IMAGE_HEIGHT = 96;
/** Below a bar or an image. */
const BLOCK_GAP = 4;
const COLORS = {
  ink: '#eef4ff',
  control: '#354456',
  disabled: '#29313a',
  disabledInk: '#7e8994',
  fill: '#8fd18a',
};

/**
 * The box uses the same canvas coordinates as the painting, so a hit test needs no conversion.
 */
export interface HitRegion {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  readonly action: string;
}

interface Painter {
  readonly context: CanvasRenderingContext2D;
  /** Receives the boxes of the enabled buttons. */
  readonly regions: HitRegion[];
  /**
   * The image may still be loading; paintImage draws it only once it is complete.
   */
  image(src: string): HTMLImageElement;
}

/**
 * x and y are the top left corner. The returned height is what a container uses to place the next
 * child.
 */
type Paint = (painter: Painter, node: ResolvedUINode, x: number, y: number, width: number) => number;

/** Returns the height that the node takes. */
export const paintNode: Paint = (painter, node, x, y, width) =>
  node.props.hidden ? 0 : PAINTERS[node.type](painter, node, x, y, width);

/**
 * Serves both plain text and buttons, which differ only in the box, the colours and the hit
 * region. Two lines at the default size give 2 * 24 + 12 = 60 pixels.
 */
const paintText: Paint = ({ context, regions }, { type, props }, x, y, width) => {
  const { text, size, tone, disabled, action } = props;
  const font = FONT_SIZES.get(size) ?? DEFAULT_FONT_SIZE;
  const lines = String(text ?? '').split('\n');
  const height = lines.length * (font + LINE_GAP) + 2 * TEXT_INSET;
  if (type === 'button') {
    context.fillStyle = disabled ? COLORS.disabled : COLORS.control;
    context.fillRect(x, y, width, height);
    context.fillStyle = disabled ? COLORS.disabledInk : COLORS.ink;
    if (!disabled && typeof action === 'string') regions.push({ x, y, width, height, action });
  } else context.fillStyle = TONE_COLORS.get(tone) ?? COLORS.ink;
  context.font = `${font}px system-ui, sans-serif`;
  lines.forEach((line, index) => {
    // At y 0 and the default size, the first baseline is 18 + 3 = 21 and the second 45.
    const baseline = y + font + LINE_GAP / 2 + index * (font + LINE_GAP);
    // Lines aren't wrapped. The last argument makes the canvas squeeze a line that is too long for
    // the box.
    context.fillText(line, x + TEXT_INSET, baseline, width - 2 * TEXT_INSET);
  });
  return height;
};

const paintProgress: Paint = ({ context }, { props: { value, max } }, x, y, width) => {
  context.fillStyle = COLORS.control;
  context.fillRect(x, y, width, BAR_HEIGHT);
  context.fillStyle = COLORS.fill;
  // The divisor is at least 1, so a max of 0 can't divide by zero. A value of 30 with max 120
  // fills a quarter of the width.
  context.fillRect(x, y, width * clamp(number(value) / Math.max(1, number(max, 1)), 0, 1), BAR_HEIGHT);
  return BAR_HEIGHT + BLOCK_GAP;
};

const paintImage: Paint = (painter, { props: { src } }, x, y, width) => {
  const image = src ? painter.image(String(src)) : undefined;
  // A broken image is also complete, but has no natural width, and drawImage would throw on it.
  // The height is returned either way, so nothing moves when the image arrives.
  if (image?.complete && image.naturalWidth > 0) painter.context.drawImage(image, x, y, width, IMAGE_HEIGHT);
  return IMAGE_HEIGHT + BLOCK_GAP;
};

const paintContainer: Paint = (painter, { props, children }, x, y, width) => {
  const [gap, padding] = [spacing(props.gap), spacing(props.padding)];
  const isRow = props.direction === 'row';
  // At least 1, because an empty row would otherwise divide by zero. Hidden children count too and
  // leave their column blank.
  const columns = isRow ? Math.max(1, children.length) : 1;
  // A row 340 wide with padding 10, gap 10 and three children gives (340 - 20 - 20) / 3 = 100
  // each.
  const childWidth = Math.max(0, (width - 2 * padding - gap * (columns - 1)) / columns);
  let used = 0;
  children.forEach((child, index) => {
    const left = x + padding + (isRow ? index * (childWidth + gap) : 0);
    const height = paintNode(painter, child, left, y + padding + (isRow ? 0 : used), childWidth);
    // A row is as high as its tallest child. In a column, a child of height 0 adds no gap either.
    if (isRow) used = Math.max(used, height);
    else if (height > 0) used += height + gap;
  });
  return used + 2 * padding;
};

const PAINTERS: Readonly<Record<ResolvedUINode['type'], Paint>> = {
  panel: paintContainer,
  layout: paintContainer,
  list: paintContainer,
  text: paintText,
  button: paintText,
  progress: paintProgress,
  image: paintImage,
};
