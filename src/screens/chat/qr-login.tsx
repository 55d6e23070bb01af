import {type ReactNode, useEffect, useEffectEvent} from 'react';
import {ActivityIndicator, Image, StyleSheet, useWindowDimensions, View} from 'react-native';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {AlertTriangleIcon, CheckCircleIcon, RefreshIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {Pressable} from '../../ui/pressable';
import {ShimmerBox} from '../../ui/shimmer-box';
import {SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import type {LoginProps, MessengerHandlers} from './props';

interface QrLoginProps extends LoginProps {
  handlers: MessengerHandlers;
}

/** The code's card. Below it runs the messenger's login page when the code comes from there: it stays as the card goes. */
export function QrLogin(props: QrLoginProps) {
  const {WebPage, isWebPageShown, qrSource, handlers} = props;
  const styles = useStyles();
  const usesPage = qrSource === 'page' || isWebPageShown;
  return (
    <View style={styles.place}>
      {usesPage && (WebPage ? <WebPage style={styles.page} /> : <OnlyOnPhones />)}
      {isWebPageShown ? (
        <Button label="Quay lại mã QR" big style={styles.back} onPress={() => handlers.showWebPage(false)} />
      ) : (
        (WebPage || !usesPage) && (
          <View style={styles.cover}>
            <VisibleScrollView contentContainerStyle={styles.content}>
              <QrCard {...props} />
              {WebPage && (
                <Pressable role="link" onPress={() => handlers.showWebPage(true)} style={styles.link}>
                  <Txt kind="note" tone="soft" style={styles.linkText}>
                    Mở trang đăng nhập Zalo gốc (dự phòng)
                  </Txt>
                </Pressable>
              )}
            </VisibleScrollView>
          </View>
        )
      )}
    </View>
  );
}

function OnlyOnPhones() {
  const styles = useStyles();
  return (
    <Card style={[styles.card, styles.alone]}>
      <Txt kind="label">Màn hình quét QR Zalo chỉ chạy trên máy Android</Txt>
      <Txt kind="note" tone="soft">
        Cài đặt trên điện thoại Android để quét mã QR và liên kết tài khoản Zalo trực tiếp.
      </Txt>
    </Card>
  );
}

function QrCard(props: QrLoginProps) {
  const {qrPhase, isQrExpired, hasQrTimedOut, isQrRetrying, handlers} = props;
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const openPanel = useEffectEvent(handlers.openQrPanel);
  useEffect(() => openPanel(), []);
  return (
    <Card style={[styles.card, isWide && styles.wideCard]}>
      <News {...props} />
      <View style={isWide ? styles.columns : styles.rows}>
        <View style={[styles.rows, isWide && styles.codeColumn]}>
          <Code {...props} />
          {qrPhase !== 'confirming' && (
            <Button
              icon={RefreshIcon}
              label="Lấy mã QR mới"
              look={isQrExpired ? 'primary' : 'neutral'}
              busy={isQrRetrying || (qrPhase === 'waiting' && !hasQrTimedOut)}
              disabled={hasQrTimedOut} // The button above it does the same.
              onPress={handlers.retryQr}
            />
          )}
        </View>
        <Guide isWide={isWide} />
      </View>
    </Card>
  );
}

/** What has just happened. */
function News({qrPhase, isQrScanned, isLoginSlow, qrName, lastError}: QrLoginProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const who = qrName && ` (${qrName})`;
  const text =
    qrPhase === 'confirming'
      ? `Đã xác nhận${who}! Đang đồng bộ tài khoản & danh sách nhóm...`
      : isQrScanned && !isLoginSlow
        ? `Đã quét mã${who}! Bấm “Xác nhận đăng nhập” trên Zalo điện thoại`
        : undefined;
  const told =
    text ??
    (isQrScanned ? 'Chưa thấy bạn xác nhận trên Zalo điện thoại. Nếu đã từ chối, hãy lấy mã QR mới.' : lastError);
  if (!told) return null;
  return (
    <View role="status" aria-live="polite" style={styles.news}>
      {text ? (
        <CheckCircleIcon size={22} color={colors.emerald} />
      ) : (
        <AlertTriangleIcon size={22} color={colors.amber} />
      )}
      <Txt kind="label" style={styles.newsText}>
        {told}
      </Txt>
    </View>
  );
}

function Code({qrPhase, qrImage, isQrExpired, hasQrTimedOut, isQrRetrying, isLoginSlow, handlers}: QrLoginProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  const isLow = useWindowDimensions().height < 520;
  const size = isLow ? 136 : 156;
  const retry = {icon: RefreshIcon, look: 'primary' as const, onPress: handlers.retryQr};

  if (qrPhase === 'confirming')
    return (
      <View style={[styles.box, {minHeight: size + 2 * FRAME}]}>
        <ActivityIndicator aria-hidden size={44} color={colors.gold} />
        <Words title="Đang hoàn tất liên kết Zalo..." line="Giữ màn hình 2–3 giây để tải danh sách nhóm." />
        {isLoginSlow && <Button {...retry} label="Thử kết nối lại" />}
      </View>
    );
  if (isQrExpired)
    return (
      <View style={[styles.box, {minHeight: size + 2 * FRAME}]}>
        <Words title="Mã QR đã hết hạn" line="Chạm “Lấy mã QR mới” bên dưới để tạo mã mới ngay." />
      </View>
    );
  if (qrImage !== '')
    return (
      <Corners size={size} color={colors.gold} ground="#ffffff">
        <Image source={{uri: qrImage}} aria-label="Mã QR đăng nhập Zalo" style={{width: size, height: size}} />
      </Corners>
    );
  if (hasQrTimedOut)
    return (
      <View style={[styles.box, {minHeight: size + 2 * FRAME}]}>
        <AlertTriangleIcon size={28} color={colors.amber} />
        <Words title="Chưa tải được mã QR Zalo" line="Vui lòng kiểm tra mạng 4G/Wi-Fi rồi thử lại." />
        <Button {...retry} label="Tải lại mã QR" busy={isQrRetrying} />
      </View>
    );
  return (
    <Corners size={size} color={colors.borderStrong}>
      <View style={[styles.fake, {width: size, height: size}]}>
        {FAKE_PARTS.map(part => (
          <ShimmerBox key={JSON.stringify(part)} style={[styles.fakePart, part]} />
        ))}
        <Txt kind="note" tone="soft" style={styles.center}>
          Đang tải mã QR Zalo...
        </Txt>
      </View>
    </Corners>
  );
}

/** Around the code, so that the other phone's camera finds its edge. */
const FRAME = 18;

/** Three corners and what lies between them. */
const FAKE_PARTS = [
  {left: 0, top: 0},
  {right: 0, top: 0},
  {left: 0, bottom: 0},
  {right: 0, bottom: 0, width: '40%', height: '12%'},
] as const;

function Words({title, line}: {title: string; line: string}) {
  const styles = useStyles();
  return (
    <View style={styles.words}>
      <Txt kind="label" style={styles.center}>
        {title}
      </Txt>
      <Txt kind="note" tone="soft" style={styles.center}>
        {line}
      </Txt>
    </View>
  );
}

function Corners({size, color, ground, children}: {size: number; color: string; ground?: string; children: ReactNode}) {
  const styles = useStyles();
  const side = size + 2 * FRAME;
  return (
    <View style={[styles.frame, {width: side, height: side, backgroundColor: ground}]}>
      {children}
      {CORNERS.map(corner => (
        <View key={JSON.stringify(corner)} style={[styles.corner, corner, {borderColor: color}]} />
      ))}
    </View>
  );
}

const CORNERS = [
  {left: 0, top: 0, borderLeftWidth: 3, borderTopWidth: 3, borderTopLeftRadius: 12},
  {right: 0, top: 0, borderRightWidth: 3, borderTopWidth: 3, borderTopRightRadius: 12},
  {left: 0, bottom: 0, borderLeftWidth: 3, borderBottomWidth: 3, borderBottomLeftRadius: 12},
  {right: 0, bottom: 0, borderRightWidth: 3, borderBottomWidth: 3, borderBottomRightRadius: 12},
];

function Guide({isWide}: {isWide: boolean}) {
  const styles = useStyles();
  return (
    <View style={[styles.guide, isWide && styles.guideColumn]}>
      <Txt kind="tag" tone="soft" role="heading">
        Hướng dẫn sử dụng
      </Txt>
      {STEPS.map(([lead, text], index) => (
        <View key={lead} style={styles.step}>
          <Txt kind="tag" tone="soft">
            {index + 1}.
          </Txt>
          <Txt kind="note" tone="soft" style={styles.stepText}>
            <Txt kind="tag">{lead}</Txt> {text}
          </Txt>
        </View>
      ))}
    </View>
  );
}

const STEPS = [
  ['Dùng 2 máy:', 'Mở Zalo có nhóm chạy xe trên máy khác.'],
  ['Quét mã:', 'Dùng camera trên Zalo quét mã QR phía trên.'],
  ['Xác nhận:', 'Bấm Xác nhận đăng nhập để đồng bộ nhóm.'],
  ['Lưu ý:', 'Không mở thêm Zalo Web ở nơi khác và không đăng xuất thiết bị này.'],
] as const;

const useStyles = themed(colors => ({
  place: {flex: 1},
  page: {flex: 1},
  cover: {...StyleSheet.absoluteFill, backgroundColor: colors.bg},
  content: {alignItems: 'center', gap: SPACE.sm, padding: SPACE.lg, paddingTop: SPACE.md},
  back: {position: 'absolute', bottom: SPACE.lg, alignSelf: 'center', paddingHorizontal: SPACE.xl},
  link: {minHeight: 48, justifyContent: 'center', paddingHorizontal: SPACE.md},
  linkText: {textDecorationLine: 'underline'},

  card: {width: '100%', maxWidth: 380, gap: SPACE.md, padding: SPACE.lg},
  wideCard: {maxWidth: 720},
  alone: {alignSelf: 'center', marginTop: SPACE.md},
  columns: {flexDirection: 'row', gap: SPACE.xl},
  codeColumn: {width: 230},
  rows: {gap: SPACE.md},
  news: {flexDirection: 'row', alignItems: 'flex-start', gap: SPACE.sm},
  newsText: {flex: 1},

  box: {alignItems: 'center', justifyContent: 'center', gap: SPACE.md},
  words: {gap: SPACE.xs},
  center: {textAlign: 'center'},
  frame: {alignSelf: 'center', alignItems: 'center', justifyContent: 'center', borderRadius: 12},
  corner: {position: 'absolute', width: 26, height: 26},
  fake: {justifyContent: 'center'},
  fakePart: {position: 'absolute', width: '30%', height: '30%'},

  guide: {gap: SPACE.sm},
  guideColumn: {flex: 1},
  step: {flexDirection: 'row', gap: SPACE.sm},
  stepText: {flex: 1},
}));
