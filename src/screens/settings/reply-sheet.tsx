import {View} from 'react-native';
import {describeReplyTemplateLabel, renderSmartReply, SAMPLE_OFFER} from '../../ride/smart-reply';
import {Button} from '../../ui/button';
import {Card} from '../../ui/card';
import {ChoiceRow} from '../../ui/choice-row';
import {hapticSuccess, withHaptic} from '../../ui/haptics';
import {AtSignIcon, ChevronRightIcon} from '../../ui/icons';
import {ListRow, SwitchRow} from '../../ui/list-row';
import {Section} from '../../ui/section';
import {Tag} from '../../ui/tag';
import {TextField} from '../../ui/text-field';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {SettingsSheetProps} from './props';
import {SettingsSheet} from './settings-sheet';
import type {Typed} from './use-typed';

interface ReplySheetProps extends SettingsSheetProps {
  /** The word that accepts a ride, as it is being typed. */
  reply: Typed;
  onChooseTemplate: () => void;
}

/** How the app answers an offer for the driver. */
export function ReplySheet(props: ReplySheetProps) {
  const {uiSettings, customReplyTemplates, reply, handlers, onChooseTemplate, onClose} = props;
  const {colors} = useTheme();
  const styles = useStyles();
  const label = describeReplyTemplateLabel(
    uiSettings.defaultReplyTemplateId,
    customReplyTemplates,
    reply.typed,
    'global',
  );
  return (
    <SettingsSheet title="Trả lời nhận cuốc" closeLabel="Đóng trả lời nhận cuốc" onClose={onClose}>
      <Preview {...props} />
      <Section label="MẪU TRẢ LỜI CHO MỌI NHÓM">
        <Card>
          <ListRow
            title="Chọn kiểu câu trả lời"
            line={label}
            right={<ChevronRightIcon color={colors.textMuted} />}
            onPress={withHaptic(onChooseTemplate)}
          />
          <Txt kind="note" tone="soft" style={styles.hint}>
            Áp dụng chung cho mọi nhóm. Nếu nhóm được cài mẫu riêng trong mục Tin nhắn → Chọn nhóm, hệ thống sẽ ưu tiên
            dùng mẫu riêng của nhóm đó.
          </Txt>
        </Card>
      </Section>
      <Section label="NỘI DUNG MẶC ĐỊNH (“OK”)">
        <DefaultReply {...props} />
      </Section>
      <Section label="CÁCH GỬI & ĐỘ TRỄ TỰ NHẬN">
        <Card>
          <SwitchRow
            icon={AtSignIcon}
            title="Trả lời kèm @nhắc tên"
            line="Gắn tên người đăng khi trả lời trong nhóm"
            value={uiSettings.replyWithMention}
            onValueChange={handlers.onToggleReplyWithMention}
          />
          <ChoiceRow
            label="Độ trễ tự nhận"
            options={DELAYS}
            value={uiSettings.autoAcceptDelayMs}
            line="Trễ nhẹ giúp tự nhiên, tránh bị Zalo báo tin rác."
            onChange={handlers.onChangeAutoAcceptDelayMs}
          />
        </Card>
      </Section>
    </SettingsSheet>
  );
}

/** The answer that would go out now, also with what is not saved yet. */
function Preview({uiSettings, customReplyTemplates, reply}: ReplySheetProps) {
  const styles = useStyles();
  const {replyWithMention, defaultReplyTemplateId} = uiSettings;
  const {senderName, messageText} = SAMPLE_OFFER;
  const answer = renderSmartReply({
    ...SAMPLE_OFFER,
    baseReplyText: reply.typed,
    globalTemplateId: defaultReplyTemplateId,
    customTemplates: customReplyTemplates,
  });
  return (
    <Card style={styles.preview}>
      <View style={styles.badge}>
        <Tag tone="accent" label={replyWithMention ? 'Đang kèm @nhắc tên' : 'Trả lời nhanh'} />
        <Txt kind="note" tone="soft">
          Trích tin cuốc và gửi câu trả lời tự động
        </Txt>
      </View>
      <View style={[styles.bubble, styles.incoming]}>
        <Txt kind="tag" tone="soft">
          {senderName}
        </Txt>
        <Txt>{messageText}</Txt>
      </View>
      <View style={[styles.bubble, styles.outgoing]}>
        <View style={styles.quote}>
          <Txt kind="note" tone="soft" lines={1}>
            {`${senderName}: ${messageText}`}
          </Txt>
        </View>
        <Txt>{`${replyWithMention ? `@${senderName} ` : ''}${answer}`}</Txt>
      </View>
    </Card>
  );
}

function DefaultReply({uiSettings, reply, handlers}: ReplySheetProps) {
  const styles = useStyles();
  const typed = reply.typed.trim();
  const isChanged = typed !== uiSettings.defaultReplyText.trim();
  return (
    <Card style={styles.form}>
      <TextField
        hidesLabel
        label="Nội dung trả lời mặc định"
        placeholder="Nhập câu trả lời nhận cuốc..."
        value={reply.typed}
        onChangeText={reply.type}
        maxLength={120}
      />
      <ChoiceRow
        hidesLabel
        label="Câu trả lời có sẵn"
        options={QUICK_REPLIES}
        value={typed}
        onChange={reply.type}
        style={styles.flush}
      />
      <Button
        look={isChanged ? 'primary' : 'neutral'}
        label="Lưu câu trả lời"
        haptic={false}
        onPress={() => {
          hapticSuccess();
          reply.type(typed || 'ok');
          handlers.onUpdateDefaultReplyText(typed || 'ok');
        }}
      />
    </Card>
  );
}

const QUICK_REPLIES = ['ok', 'ok ạ', 'nhận', 'chốt'].map(text => ({key: text, label: text}));

const DELAYS = [
  {key: 0, label: 'Tức thì'},
  {key: 500, label: '0,5 giây'},
  {key: 1000, label: '1 giây'},
  {key: 1500, label: '1,5 giây'},
  {key: 2000, label: '2 giây'},
] as const;

const useStyles = themed((colors, isLight) => ({
  preview: {gap: SPACE.sm, marginBottom: SPACE.xl, padding: SPACE.lg},
  badge: {gap: SPACE.xs},
  bubble: {
    maxWidth: '88%',
    gap: SPACE.xs,
    paddingVertical: SPACE.sm,
    paddingHorizontal: SPACE.md,
    borderWidth: 1,
    borderColor: isLight ? 'transparent' : colors.hairline,
    borderRadius: RADIUS.lg,
  },
  incoming: {alignSelf: 'flex-start', borderTopLeftRadius: 6, backgroundColor: colors.surfaceElevated},
  outgoing: {alignSelf: 'flex-end', borderTopRightRadius: 6, backgroundColor: colors.ownBubble},
  quote: {paddingLeft: 10, borderLeftWidth: 2, borderColor: colors.gold},
  hint: {paddingHorizontal: SPACE.lg, paddingBottom: SPACE.md},
  form: {gap: SPACE.md, padding: SPACE.lg},
  flush: {paddingVertical: 0, paddingHorizontal: 0},
}));
