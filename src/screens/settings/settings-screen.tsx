import {useEffect, useEffectEvent, useState} from 'react';
import {View} from 'react-native';
import {Card} from '../../ui/card';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {withHaptic} from '../../ui/haptics';
import {BatteryIcon, ChatIcon, ChevronRightIcon, HistoryIcon, SlidersIcon, SpeakerIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {ListRow} from '../../ui/list-row';
import {useOneModal} from '../../ui/one-modal';
import {TabScreenHeader} from '../../ui/tab-screen-header';
import {ink, SPACE, themed, useTheme} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {ReplyTemplatePickerModal} from '../reply-templates/reply-template-picker';
import {AdvancedSheet} from './advanced-sheet';
import {AlertsSheet} from './alerts-sheet';
import {describeAlerts, describeHistory, describeReply, isReadyForBackground} from './hub-status';
import {PowerSheet} from './power-sheet';
import type {SettingsProps} from './props';
import {ReplySheet} from './reply-sheet';
import {ThemeChoice} from './theme-choice';
import {useRebind} from './use-rebind';
import {useTyped} from './use-typed';
import {useVoiceTest} from './use-voice-test';
import {useWipe} from './use-wipe';

/** One is open at a time. "templates" leads back to "reply"; "setup" is the first run once more, which the app shows. */
type OpenSheet = 'alerts' | 'reply' | 'templates' | 'power' | 'advanced' | 'setup';

/** The settings: each line tells how things stand, and opens what changes them. */
export function OemBatteryOnboardingScreen(props: SettingsProps) {
  const {uiSettings, customReplyTemplates, handlers} = props;
  const [sheet, setSheet] = useState<OpenSheet | null>(null);
  const layer = useOneModal(sheet);
  const close = () => setSheet(null);
  const ask = useAsk();
  const {showToast} = useOverlayToast();

  // What outlives a closed sheet.
  const reply = useTyped(uiSettings.defaultReplyText);
  const aliases = useTyped(uiSettings.driverMentionAliases.join(', '));
  const voiceTest = useVoiceTest(handlers);
  const rebind = useRebind(handlers.onRequestRebindListener);
  const [isGuideOpen, setGuideOpen] = useState(true);
  const wipe = useWipe(props, close);

  const restart = useEffectEvent(() => {
    close();
    handlers.onRestartOnboarding();
  });
  useEffect(() => {
    if (layer === 'setup') restart();
  }, [layer]);

  async function closeReply() {
    if (reply.typed.trim() !== uiSettings.defaultReplyText.trim()) {
      const isSure = await confirmLoss(ask, {
        title: 'Bỏ câu trả lời chưa lưu?',
        message: 'Thay đổi trong câu trả lời mặc định chưa được lưu sẽ bị mất.',
        keep: 'Tiếp tục sửa',
        lose: 'Bỏ thay đổi',
      });
      if (!isSure) return;
      reply.reset();
    }
    close();
  }

  return (
    <>
      <Hub {...props} onOpen={setSheet} />
      {layer === 'alerts' && <AlertsSheet {...props} voiceTest={voiceTest} onClose={close} />}
      {layer === 'reply' && (
        <ReplySheet
          {...props}
          reply={reply}
          onChooseTemplate={() => setSheet('templates')}
          onClose={() => void closeReply()}
        />
      )}
      {layer === 'power' && (
        <PowerSheet
          {...props}
          rebind={rebind}
          isGuideOpen={isGuideOpen}
          onToggleGuide={() => setGuideOpen(!isGuideOpen)}
          onClose={close}
        />
      )}
      {layer === 'advanced' && (
        <AdvancedSheet {...props} aliases={aliases} onRestart={() => setSheet('setup')} onWipe={wipe} onClose={close} />
      )}
      {layer === 'templates' && (
        <ReplyTemplatePickerModal
          title="Mẫu trả lời chung"
          subtitle="Áp dụng mặc định cho tất cả nhóm chưa cài mẫu riêng"
          selectedTemplateId={uiSettings.defaultReplyTemplateId}
          baseReplyText={reply.typed}
          customTemplates={customReplyTemplates}
          onSelectTemplate={id => {
            handlers.onUpdateDefaultReplyTemplateId(id ?? 'sys_none');
            showToast('✓ Đã lưu mẫu trả lời mặc định.', 'success');
          }}
          onSaveCustomTemplates={handlers.onSaveCustomReplyTemplates}
          onClose={() => setSheet('reply')}
        />
      )}
    </>
  );
}

function Hub(props: SettingsProps & {onOpen: (sheet: OpenSheet) => void}) {
  const {profileSlot, uiSettings, appVersion, handlers, onOpen} = props;
  const {colors} = useTheme();
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const isReady = isReadyForBackground(props);
  const tone = isReady ? 'good' : 'caution';
  const row = {right: <ChevronRightIcon color={colors.textMuted} />};
  return (
    <View style={styles.screen}>
      <TabScreenHeader title="Cài đặt" subtitle="Tài khoản · Giao diện · Hệ thống" />
      <VisibleScrollView contentContainerStyle={[styles.content, isWide && styles.beside]}>
        <View style={[styles.column, isWide && styles.share]}>
          {profileSlot}
          <Card>
            <ThemeChoice
              themeMode={uiSettings.themeMode}
              onChangeThemeMode={handlers.onChangeThemeMode}
              line="Tự động: Sáng 6h–18h, Tối 18h–6h"
            />
          </Card>
        </View>
        <View style={[styles.column, isWide && styles.share]}>
          <Card>
            <ListRow
              {...row}
              icon={HistoryIcon}
              title="Lịch sử & Đối soát"
              line={describeHistory(props.todayRideCount)}
              aria-label="Mở lịch sử và đối soát"
              onPress={withHaptic(handlers.onOpenHistory)}
            />
            <ListRow
              {...row}
              icon={SpeakerIcon}
              title="Thông báo & Loa đọc"
              line={describeAlerts(props)}
              aria-label="Mở cài đặt thông báo và loa đọc"
              onPress={withHaptic(() => onOpen('alerts'))}
            />
            <ListRow
              {...row}
              icon={ChatIcon}
              title="Trả lời nhận cuốc"
              line={describeReply(props)}
              aria-label="Mở cài đặt trả lời nhận cuốc"
              onPress={withHaptic(() => onOpen('reply'))}
            />
            <ListRow
              {...row}
              icon={<BatteryIcon size={22} color={ink(tone, colors)} fillRatio={isReady ? 0.9 : 0.45} />}
              title="Chạy nền ổn định (Pin & Quyền)"
              line={isReady ? 'Đã sẵn sàng chạy nền' : 'Cần kiểm tra quyền & pin'}
              lineTone={tone}
              aria-label="Mở cài đặt chạy nền ổn định, pin và quyền"
              onPress={withHaptic(() => onOpen('power'))}
            />
            <ListRow
              {...row}
              icon={SlidersIcon}
              title="Nâng cao"
              line="Xe & lọc · Thao tác · Kênh loa · Biệt danh"
              aria-label="Mở cài đặt nâng cao"
              onPress={withHaptic(() => onOpen('advanced'))}
            />
          </Card>
          <Txt kind="note" tone="quiet" style={styles.version}>
            Pelmor · Phiên bản {appVersion}
          </Txt>
        </View>
      </VisibleScrollView>
    </View>
  );
}

const useStyles = themed(colors => ({
  screen: {flex: 1, backgroundColor: colors.bg},
  content: {gap: SPACE.md, padding: SPACE.lg},
  beside: {flexDirection: 'row', width: '100%', maxWidth: 1080, alignSelf: 'center'},
  column: {width: '100%', maxWidth: 640, alignSelf: 'center', gap: SPACE.md},
  share: {flex: 1, alignSelf: 'flex-start'},
  version: {textAlign: 'center'},
}));
