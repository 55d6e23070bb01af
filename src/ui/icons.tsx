/*
 * Draws the app's icons as SVG paths. An icon pairs path strings with its own size and colours,
 * and the shared Icon component lays them over one another: shape, lines, mark, dots, then
 * children. Most icons come from the icon factory, which puts the caller's props over the drawing;
 * the speaker, the battery and the brand sign use Icon directly, because they choose, compute or
 * add parts. The strings are built while the module loads, and the theme is read at render.
 */
import {memo, type ReactNode} from 'react';
import {Path, Rect, Svg} from 'react-native-svg';
import {findNativeModule} from '../base/native-module';
import {useTheme} from './theme';

/**
 * What is left out falls back to the drawing's own value, then to Icon's defaults: 18 wide, cream,
 * strokes of 1.75.
 */
export interface IconProps {
  /** Width and height. */
  size?: number;
  color?: string;
  /** Of the 24 units that an icon is wide. */
  strokeWidth?: number;
}

/**
 * For icons that have a shape. Those made of lines and dots take IconProps, since filled could do
 * no more there than recolour the dots.
 */
interface FillableIconProps extends IconProps {
  filled?: boolean;
  /** Of what stands on the filled shape. */
  innerColor?: string;
}

/** An icon as paths on a square of 24, most of them within 3 and 21. */
interface Drawing extends FillableIconProps {
  /** The outline that can be filled. */
  shape?: string;
  /** What stands on it. Rings are filled with the shape, so an angle is written as two lines. */
  mark?: string;
  /** Solid; they stand on the shape too. */
  dots?: string;
  /**
   * Stroked in the icon's colour and left unfilled even when the shape is filled, so an open path
   * such as the lock's shackle belongs here.
   */
  lines?: string;
  /** How wide the mark and the lines are against the shape. */
  fineness?: number;
  /** The side of the square, where it is not 24. */
  grid?: number;
  children?: ReactNode;
}

/**
 * None of these four follows the theme; the one colour taken from it is that of a mark on a filled
 * shape.
 */
const CREAM = '#F5F2EB';
const GOLD = '#D4AF6A';
const GREEN = '#2FB37F';
const GREY = '#A19E97';

const SPEAKER = 'M4 9.3h3.2l4.8-4v13.4l-4.8-4H4a1 1 0 0 1-1-1v-3.4a1 1 0 0 1 1-1z';
const SOUND_WAVES = 'M15.3 9a4.2 4.2 0 0 1 0 6M18.2 6.1a8.3 8.3 0 0 1 0 11.8';
const SILENCE = 'm16 9.5 5 5m0-5-5 5';

export const SpeakerIcon = ({muted = false, ...props}: FillableIconProps & {muted?: boolean}) => (
  <Icon shape={SPEAKER} lines={muted ? SILENCE : SOUND_WAVES} {...props} />
);
export const VolumeIcon = SpeakerIcon;
/**
 * A caller can replace the grey, but muted stands after the props, so nothing passed in brings the
 * waves back.
 */
export const VolumeOffIcon = (props: FillableIconProps) => <SpeakerIcon color={GREY} {...props} muted />;

export const NavigationIcon = icon<FillableIconProps>({size: 16, shape: 'M20.5 3.5 3.5 10.6l7.4 2.5 2.5 7.4z'});
export const NavigateIcon = NavigationIcon;

export const ChatIcon = icon<FillableIconProps>({
  size: 20,
  shape: 'M7 4h10a4 4 0 0 1 4 4v5.5a4 4 0 0 1-4 4h-6.5L6 21v-3.63A4 4 0 0 1 3 13.5V8a4 4 0 0 1 4-4z',
  mark: 'M8 9h8M8 12.7h5',
  fineness: 0.9,
});
export const ZaloIcon = ChatIcon;

export const StopSquareIcon = icon<FillableIconProps>({size: 16, filled: true, shape: box(5, 5, 14, 14, 2)});
export const StopIcon = StopSquareIcon;

export const RadarIcon = icon({
  size: 22,
  lines: 'M15.42 2.6A10 10 0 1 0 21.4 8.58M13.6 6.22A6 6 0 1 0 17.78 10.4M12 12l7-7',
  dots: circle(12, 12, 1.6),
});
export const RouteIcon = icon<FillableIconProps>({
  size: 22,
  shape: circle(5.5, 18.5, 2.5) + circle(18.5, 5.5, 2.5),
  lines: 'M8 18.5h8a3.25 3.25 0 0 0 0-6.5H8a3.25 3.25 0 0 1 0-6.5h8',
});
/**
 * Each rail is broken where its knob sits, as an unfilled ring hides nothing. The first stops at
 * 13 and goes on at 18, the edges of a ring of radius 2.5 around 15.5, so a knob moves together
 * with its gap.
 */
export const SlidersIcon = icon({
  size: 22,
  lines: `M3 6h10M18 6h3M3 12h3M11 12h10M3 18h8M16 18h5${circle(15.5, 6, 2.5)}${circle(8.5, 12, 2.5)}${circle(13.5, 18, 2.5)}`,
});
export const CrownIcon = icon<FillableIconProps>({
  size: 22,
  color: GOLD,
  shape: 'M3.5 7.5 8 11l4-6.5 4 6.5 4.5-3.5-1.5 9H5z',
  lines: 'M5 20h14',
});
/**
 * The tick is two lines that meet at 10.8,15.1. As one bent line it would turn into a triangle
 * when filled, because the mark then gets a fill too.
 */
export const CheckCircleIcon = icon<FillableIconProps>({
  color: GREEN,
  shape: circle(12, 12, 9),
  mark: 'm8 12.3 2.8 2.8M10.8 15.1 16 9.3',
});
export const BoltIcon = icon<FillableIconProps>({
  size: 16,
  color: GOLD,
  shape: 'M13.3 3 5 13.5h6L10.7 21 19 10.5h-6z',
});
export const MapIcon = icon({size: 20, lines: 'm3 6.2 6-2.4 6 2.4 6-2.4v14l-6 2.4-6-2.4-6 2.4zM9 3.8v14M15 6.2v14'});
/**
 * The shoulders are an open path: the outline has no bottom edge, but a fill closes it straight
 * from 19.5,20.5 to 4.5,20.5.
 */
export const UserIcon = icon<FillableIconProps>({
  size: 20,
  shape: `${circle(12, 7.75, 4.25)}M4.5 20.5c0-3.6 3.2-5.5 7.5-5.5s7.5 1.9 7.5 5.5`,
});
export const PhoneIcon = icon<FillableIconProps>({
  size: 16,
  shape:
    'M5.5 3.5h3.2a1.5 1.5 0 0 1 1.45 1.1l.9 3.3a1.5 1.5 0 0 1-.4 1.5L9 11a12 12 0 0 0 4 4l1.6-1.65a1.5 1.5 0 0 1 1.5-.4l3.3.9a1.5 1.5 0 0 1 1.1 1.45v3.2a2 2 0 0 1-2 2A15 15 0 0 1 3.5 5.5a2 2 0 0 1 2-2z',
});
export const CarIcon = icon({
  lines: `${box(3, 10.5, 18, 7.5, 2)}M5.3 10.5l1.4-4.1A2 2 0 0 1 8.6 5h6.8a2 2 0 0 1 1.9 1.4l1.4 4.1M6 18v2M18 18v2`,
  dots: circle(7.2, 14.2, 1.2) + circle(16.8, 14.2, 1.2),
});
export const AlertTriangleIcon = icon<FillableIconProps>({
  color: GOLD,
  innerColor: '#0A0A0C',
  shape: 'M10.3 4.2 2.9 17.2a2 2 0 0 0 1.7 3h14.8a2 2 0 0 0 1.7-3L13.7 4.2a2 2 0 0 0-3.4 0z',
  mark: 'M12 9v4.2',
  dots: circle(12, 16.6, 1.2),
});
export const SparkleIcon = icon<FillableIconProps>({
  color: GOLD,
  shape: 'M10 6q1.2 6.8 8 8-6.8 1.2-8 8-1.2-6.8-8-8 6.8-1.2 8-8z',
  lines: 'M18.5 2.8v5M16 5.3h5',
  fineness: 0.9,
});
export const ShareForwardIcon = icon({lines: 'M3.5 19.5v-1a8.5 8.5 0 0 1 8.5-8.5h8.5M15.5 5l5 5-5 5'});
export const SettingsGearIcon = icon({
  lines: `M10.5 5.3l.1-2.4h2.8l.1 2.4 2.2.9 1.7-1.6 2 2-1.6 1.7.9 2.2 2.4.1v2.8l-2.4.1-.9 2.2 1.6 1.7-2 2-1.7-1.6-2.2.9-.1 2.4h-2.8l-.1-2.4-2.2-.9-1.7 1.6-2-2 1.6-1.7-.9-2.2-2.4-.1v-2.8l2.4-.1.9-2.2-1.6-1.7 2-2 1.7 1.6z${circle(12, 12, 3)}`,
});
export const PlayIcon = icon<FillableIconProps>({size: 16, filled: true, shape: 'M7 4.5v15L19.5 12z'});
export const SearchIcon = icon({size: 16, color: GREY, lines: `${circle(10.5, 10.5, 7)}M15.6 15.6l4.9 4.9`});
export const MapPinIcon = icon<FillableIconProps>({
  shape: 'M12 21.5s7.5-6.2 7.5-11.7a7.5 7.5 0 0 0-15 0c0 5.5 7.5 11.7 7.5 11.7z',
  mark: circle(12, 9.8, 2.6),
});
export const UndoIcon = icon({lines: 'M8.5 4.5 4 9l4.5 4.5M4 9h10.5a5.5 5.5 0 0 1 0 11H10'});
export const ChevronDownIcon = icon({size: 16, lines: 'm6 9 6 6 6-6'});
export const ChevronUpIcon = icon({size: 16, lines: 'm6 15 6-6 6 6'});
export const ChevronRightIcon = icon({size: 20, lines: 'm9 5 7 7-7 7'});
/**
 * Dots are drawn without a stroke, so this icon and the next offer no strokeWidth.
 */
export const MoreDotsIcon = icon<Omit<IconProps, 'strokeWidth'>>({
  dots: circle(5, 12, 1.6) + circle(12, 12, 1.6) + circle(19, 12, 1.6),
});
export const MoreVerticalIcon = icon<Omit<IconProps, 'strokeWidth'>>({
  dots: circle(12, 5, 1.6) + circle(12, 12, 1.6) + circle(12, 19, 1.6),
});
/**
 * The rear sheet is left open from 15.5,5.5 round to 5.5,15.5, because the unfilled front sheet
 * would not hide that part.
 */
export const CopyIcon = icon({
  size: 16,
  lines: `${box(8.5, 8.5, 12, 12, 2)}M5.5 15.5a2 2 0 0 1-2-2v-8a2 2 0 0 1 2-2h8a2 2 0 0 1 2 2`,
});
export const CrosshairIcon = icon({
  lines: `${circle(12, 12, 6.5)}M12 2v3.5M12 18.5V22M2 12h3.5M18.5 12H22`,
  dots: circle(12, 12, 1.6),
});
export const LayersIcon = icon({lines: 'm12 3 9 4.8-9 4.8-9-4.8zM3 12.2l9 4.8 9-4.8M3 16.4l9 4.8 9-4.8'});
export const ImageIcon = icon({
  lines: `${box(3, 4, 18, 16, 2)}M3.5 17l5-4.8 3.7 3.4 3.6-4 4.7 4.6`,
  dots: circle(8, 8.7, 1.4),
});
export const VideoIcon = icon({lines: `${box(2.5, 6, 13, 12, 2)}M15.5 10.5l6-3.5v10l-6-3.5`});
export const FileIcon = icon({
  lines: 'M14 3H7a2 2 0 0 0-2 2v14a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2V8zM14 3v5h5M8.5 12.5h7M8.5 16.5h7',
});
export const SmileIcon = icon({
  lines: `${circle(12, 12, 9)}M8 14.2a4.7 4.7 0 0 0 8 0`,
  dots: circle(9, 9.5, 1.2) + circle(15, 9.5, 1.2),
});
export const TrashIcon = icon({
  lines:
    'M4 6.5h16M9 6.5v-2a1 1 0 0 1 1-1h4a1 1 0 0 1 1 1v2M6 6.5l.8 12.2a2 2 0 0 0 2 1.8h6.4a2 2 0 0 0 2-1.8L18 6.5M10 10.5v6M14 10.5v6',
});
export const PlusIcon = icon({lines: 'M12 4.5v15M4.5 12h15'});
export const MinusIcon = icon({lines: 'M4.5 12h15'});
export const AtSignIcon = icon({
  lines: `${circle(12, 12, 3.75)}M15.75 8.25v5.1a2.6 2.6 0 0 0 5.25 0V12a9 9 0 1 0-3.6 7.2`,
});
export const SendIcon = icon<FillableIconProps>({shape: 'M3.5 4.5 21 12 3.5 19.5 6 12z', mark: 'M6 12h7'});
export const HistoryIcon = icon({lines: 'M3.5 4v5h5M3.5 9A9 9 0 1 1 3 12M12 7.5V12l3.2 2'});

/** The charge is never drawn empty: a bar too short to see would look like a fault. */
export const BatteryIcon = ({fillRatio = 0.72, color = CREAM, ...props}: IconProps & {fillRatio?: number}) => {
  // NaN would pass through min and max unchanged, so whatever is not finite becomes 0.72 before
  // the rest is held between 0.15 and 1.
  const charge = Number.isFinite(fillRatio) ? Math.min(1, Math.max(0.15, fillRatio)) : 0.72;
  // A full bar is 12.4 units, which leaves 2.1 to the frame on either side. Rounding is to
  // hundredths: 0.5 gives 620 and so 6.2, while the lowest charge of 0.15 gives 1.86 and is
  // widened to 2.
  const width = Math.max(2, Math.round(1240 * charge) / 100);
  return (
    <Icon color={color} lines={`${box(2.3, 6.7, 16.6, 10.6, 2.5)}M21.7 10.5v3`} {...props}>
      <Rect x={4.4} y={8.8} width={width} height={6.4} rx={1} fill={color} stroke="none" />
    </Icon>
  );
};

export const ExpandIcon = icon({
  lines:
    'M3.5 8.5v-3a2 2 0 0 1 2-2h3M15.5 3.5h3a2 2 0 0 1 2 2v3M20.5 15.5v3a2 2 0 0 1-2 2h-3M8.5 20.5h-3a2 2 0 0 1-2-2v-3',
});
export const CollapseIcon = icon({
  lines:
    'M8.5 3.5v3a2 2 0 0 1-2 2h-3M15.5 3.5v3a2 2 0 0 0 2 2h3M20.5 15.5h-3a2 2 0 0 0-2 2v3M3.5 15.5h3a2 2 0 0 1 2 2v3',
});
export const RefreshIcon = icon({lines: 'M20.5 4v5h-5M20.5 9A9 9 0 1 0 21 12'});
export const PinIcon = icon<FillableIconProps>({
  shape: 'M8.5 3.5h7L14.8 10l3.2 3v2H6v-2l3.2-3z',
  lines: 'M12 15v6.5',
});
export const BroadcastIcon = icon({
  size: 20,
  lines:
    'M12 9v12M8.8 12.2a4.5 4.5 0 0 1 0-6.4M15.2 5.8a4.5 4.5 0 0 1 0 6.4M5.6 15.4a9 9 0 0 1 0-12.8M18.4 2.6a9 9 0 0 1 0 12.8',
  dots: circle(12, 9, 1.6),
});
export const MicIcon = icon<FillableIconProps>({
  shape: box(8.5, 2.5, 7, 12, 3.5),
  lines: 'M5 11.5a7 7 0 0 0 14 0M12 18.5v3M8.5 21.5h7',
});
export const StarIcon = icon<FillableIconProps>({
  color: GOLD,
  shape: 'M12 3.3l2.8 5.8 6.3.8-4.6 4.5 1.1 6.3-5.6-3.1-5.6 3.1 1.1-6.3-4.6-4.5 6.3-.8z',
});
export const EditPencilIcon = icon({
  lines: 'M4 20l1-4.5L16 4.5a2 2 0 0 1 2.8 0l.7.7a2 2 0 0 1 0 2.8L8.5 19zM13.8 6.7l3.5 3.5',
});
export const GroupsMiniIcon = icon({
  lines: `${circle(9, 8, 3.75)}M2.5 20c0-3.4 2.8-5.2 6.5-5.2s6.5 1.8 6.5 5.2M15.5 4.7a3.2 3.2 0 0 1 0 6.2M17.8 14.9c2.3.6 3.7 2.2 3.7 4.6`,
});
export const SchoolIcon = icon({
  color: GOLD,
  lines: 'M12 6V2.5M3 11.5 12 6l9 5.5M5.5 10v10.5h13V10M9.75 20.5v-3.75a2.25 2.25 0 0 1 4.5 0v3.75',
});
export const CloseIcon = icon({lines: 'm6 6 12 12M18 6 6 18'});
export const ShareIcon = icon({
  lines: `${circle(18, 5.5, 2.75)}${circle(6, 12, 2.75)}${circle(18, 18.5, 2.75)}M8.4 10.7l7.2-3.9M8.4 13.3l7.2 3.9`,
});
export const ExternalLinkIcon = icon({
  lines: 'M11 4.5H6.5a2 2 0 0 0-2 2v11a2 2 0 0 0 2 2h11a2 2 0 0 0 2-2V13M14.5 3.5h6v6M20.5 3.5 11.5 12.5',
});
export const LogOutIcon = icon({
  lines: 'M10 3.5H6a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2h4M10 12h10.5M16 7.5l4.5 4.5-4.5 4.5',
});
export const LockIcon = icon<FillableIconProps>({
  shape: box(4.5, 10.5, 15, 10, 2),
  mark: 'M12 14.5v2',
  lines: 'M8 10.5V7.5a4 4 0 0 1 8 0v3',
});

const EYE = 'M2.5 12C5 7.7 8.3 5.5 12 5.5s7 2.2 9.5 6.5c-2.5 4.3-5.8 6.5-9.5 6.5S5 16.3 2.5 12z';
export const EyeIcon = icon({lines: EYE + circle(12, 12, 2.75)});
/**
 * The closed EYE outline would run on beneath the slash, so this one is written in two parts. The
 * lower left part ends on the slash at 7,7 and 17,17; the upper right part starts at 9.8,5.8 and
 * stops at 19.5,14.8, which leaves a gap beside it.
 */
export const EyeOffIcon = icon({
  lines:
    'M4 4l16 16M7 7C5.3 8.1 3.8 9.8 2.5 12c2.5 4.3 5.8 6.5 9.5 6.5 1.8 0 3.5-.5 5-1.5M9.8 5.8c.7-.2 1.5-.3 2.2-.3 3.7 0 7 2.2 9.5 6.5-.6 1.1-1.3 2-2 2.8M10.05 10.05a2.75 2.75 0 0 0 3.9 3.9',
});

export const BellIcon = icon({lines: 'M4.5 17h15L18 14.5V10a6 6 0 0 0-12 0v4.5zM9.8 20.3a2.5 2.5 0 0 0 4.4 0'});
export const InfoCircleIcon = icon({lines: `${circle(12, 12, 9)}M12 11.2v5.3`, dots: circle(12, 7.7, 1.2)});
export const ArrowLeftIcon = icon({size: 20, strokeWidth: 2.1, lines: 'M20 12H4.5M11 5.5 4.5 12l6.5 6.5'});
export const SpeechToTextIcon = icon({
  size: 19,
  lines: `${box(4, 3.5, 5, 9.5, 2.5)}M2 10.5a4.5 4.5 0 0 0 9 0M6.5 15v4.5M15 7h7M15 12h7M15 17h3.5`,
});

/**
 * Outlines to be filled, not stroked, in the 64 units of the brand sign's grid.
 */
const MONOGRAM =
  'M6.4 4h6.4L7 33H.6zM14.6 4h6.6C26 4 29.1 7.9 28.2 12.7S22.5 21.4 17.7 21.4h-6.6l1.2-5.8h6.6c1.6 0 3.1-1.3 3.5-2.9S21.6 9.8 20 9.8h-6.6zM26.7 33 32.5 4h6.6l5.8 13.6L56.2 4h6.6L57 33h-6.2l3.8-18.8-11.7 13.6-6.2-13.6L32.9 33z';
/**
 * Middle line of a tyre drawn 2.9 wide in dashes of 2.3 with gaps of 1.2. It needs butt ends: the
 * round ones inherited from Icon would add 1.45 to both ends of a dash and close the gaps.
 */
const WHEEL_RIM = circle(53.6, 50, 7.4);
const WHEEL_SPOKES = 'M53.6 44.5V48M58.8 48.3l-3.3 1.1M56.8 54.4l-2-2.8M50.4 54.4l2-2.8M48.4 48.3l3.3 1.1';

/** The letters P and M over "oto", as drivers write "car"; its last letter is a wheel. */
export const PelmorBrandIcon = ({
  size = 28,
  color = GOLD,
  accentColor = color,
}: Omit<IconProps, 'strokeWidth'> & {accentColor?: string}) => (
  <Icon size={size} color={color} grid={64}>
    <Path d={MONOGRAM} fill={color} stroke="none" />
    <Path d="M4.2 48.4h7l-.7 3.2h-7z" fill={accentColor} stroke="none" opacity={0.85} />
    <Path
      d={`${circle(22, 50, 6.6)}M36.5 40v13.4a3.4 3.4 0 0 0 3.4 3.4h1M32.5 44.4h8`}
      stroke={accentColor}
      strokeWidth={2.2}
    />
    <Path d={WHEEL_RIM} stroke={accentColor} strokeWidth={2.9} strokeDasharray="2.3 1.2" strokeLinecap="butt" />
    <Path d={circle(53.6, 50, 5.5)} strokeWidth={1.6} />
    <Path d={WHEEL_SPOKES} strokeWidth={1.25} />
    <Path d={circle(53.6, 50, 1.6)} fill={color} stroke="none" />
  </Icon>
);

/**
 * Later props win: a size of 24 given to NavigationIcon replaces its 16, and an explicit undefined
 * also replaces the drawing's value, which leaves Icon's default. Icon is a const further down,
 * which works because it is not touched until a component renders.
 */
function icon<Props extends IconProps = IconProps>(drawing: Drawing) {
  return (props: Props) => <Icon {...drawing} {...props} />;
}

/**
 * The factory's icons hand over the same strings each time, so memo skips the redraw when a parent
 * renders again with equal props.
 */
const Icon = memo(function Icon({
  size = 18,
  color = CREAM,
  strokeWidth = 1.75,
  filled = false,
  innerColor,
  shape,
  mark,
  dots,
  lines,
  fineness = 1,
  grid = 24,
  children,
}: Drawing) {
  const {colors} = useTheme();
  if (!canDraw) return null;
  // Without filled, innerColor has no effect. With it, the caller's innerColor comes first, then
  // the drawing's, then the theme's colour.
  const markColor = filled ? (innerColor ?? colors.primaryCtaText) : color;
  return (
    <Svg
      width={size}
      height={size}
      viewBox={`0 0 ${grid} ${grid}`}
      fill="none"
      stroke={color}
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {shape && <Path d={shape} fill={filled ? color : 'none'} />}
      {lines && <Path d={lines} strokeWidth={strokeWidth * fineness} />}
      {mark && (
        <Path d={mark} stroke={markColor} fill={filled ? markColor : 'none'} strokeWidth={strokeWidth * fineness} />
      )}
      {dots && <Path d={dots} stroke="none" fill={markColor} />}
      {children}
    </Svg>
  );
});

/** A phone without the drawing library goes without icons. */
const canDraw = findNativeModule('RNSVGSvgViewModule') !== null;

/**
 * Two half circles, because an arc that ends where it starts is not drawn: circle(12, 12, 9)
 * starts at 3,12, goes 18 to the right and 18 back. Whatever is joined on after it must open with
 * a capital M to be placed absolutely. The drawings above call this and box while the module
 * loads, so both must stay hoisted functions.
 */
function circle(x: number, y: number, radius: number): string {
  const half = (across: number) => `a${radius} ${radius} 0 1 1 ${across} 0`;
  return `M${x - radius} ${y}${half(2 * radius)}${half(-2 * radius)}z`;
}

/**
 * Runs clockwise from the left end of the top edge: box(5, 5, 14, 14, 2) starts at 7,5 and has
 * straight sides of 10. The radius may be at most half the shorter side; at exactly half, as in
 * MicIcon with 3.5 of 7, the top and bottom become half circles.
 */
function box(x: number, y: number, width: number, height: number, radius: number): string {
  const [across, down] = [width - 2 * radius, height - 2 * radius];
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx} ${dy}`;
  const topAndRight = `h${across}${corner(radius, radius)}v${down}${corner(-radius, radius)}`;
  return `M${x + radius} ${y}${topAndRight}h${-across}${corner(-radius, -radius)}v${-down}${corner(radius, -radius)}z`;
}
