/*
 * Turns the connection state and the login stage into a short label with a tone, and draws that
 * tone as a coloured dot. A state found in the table decides alone; the stage counts only for the
 * others.
 */
import {View} from 'react-native';
import {RADIUS, themed} from '../../ui/theme';
import type {LoginProps} from './props';

interface ConnectionStatus {
  label: string;
  /**
   * StatusDot uses the tone as the name of a style, so a new tone needs a style of the same name.
   */
  tone: 'ok' | 'warn' | 'idle';
}

export function describeConnection({connectionState, stage}: Pick<LoginProps, 'connectionState' | 'stage'>) {
  const known = STATES.get(connectionState);
  // 'CONNECTING' gives the same label at either stage. A state outside the table reads as syncing
  // after login and as waiting for the QR code before it.
  return known ?? (stage === 'LOGGED_IN' ? SYNCING : WAITING);
}

const CONNECTING: ConnectionStatus = {label: 'Đang kết nối Zalo...', tone: 'warn'};
const SYNCING: ConnectionStatus = {label: 'Đang đồng bộ tài khoản Zalo...', tone: 'warn'};
const WAITING: ConnectionStatus = {label: 'Chờ quét mã QR', tone: 'idle'};

/**
 * Built while the module loads, so CONNECTING has to be declared above it.
 */
const STATES: ReadonlyMap<string, ConnectionStatus> = new Map([
  ['CONNECTED', {label: 'Zalo đã kết nối trực tiếp', tone: 'ok'}],
  ['CONNECTING', CONNECTING],
  ['RECONNECTING', CONNECTING],
  ['AUTHENTICATING', CONNECTING],
  ['QR_EXPIRED', {label: 'Mã QR hết hạn — vui lòng quét lại', tone: 'warn'}],
  ['DUPLICATE_CONNECTION', {label: 'Zalo đang mở ở thiết bị khác', tone: 'warn'}],
]);

/** Stands beside the words that say the same. */
export function StatusDot({tone}: Pick<ConnectionStatus, 'tone'>) {
  const styles = useStyles();
  return <View aria-hidden style={[styles.dot, styles[tone]]} />;
}

const useStyles = themed(colors => ({
  dot: {width: 8, height: 8, borderRadius: RADIUS.pill},
  ok: {backgroundColor: colors.emerald},
  warn: {backgroundColor: colors.gold},
  idle: {backgroundColor: colors.textMuted},
}));
