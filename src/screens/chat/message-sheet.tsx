/*
 * Offers what can be done with one message in a sheet: a line of quick reactions, then a list of
 * actions that depends on the message. `MessageSheet` first derives the caption, the sender and a
 * snippet for the title, then builds the actions in display order and drops those that don't
 * apply. A press closes the sheet before its action runs, and blocking or deleting also waits for
 * a confirmation. The sheet changes nothing itself; the results go out through `handlers`.
 */
import type {ComponentProps} from 'react';
import {View} from 'react-native';
import type {ChatMessageItem} from '../../model/chat/conversation';
import {MEDIA_NAMES, readCaption} from '../../model/chat/message-texts';
import {canRecallZaloMessage} from '../../store/chat-message';
import {confirmLoss} from '../../ui/confirm-loss';
import {useAsk} from '../../ui/dialog';
import {hapticLight, hapticMedium} from '../../ui/haptics';
import {BroadcastIcon, ChatIcon, CopyIcon, PlusIcon, SmileIcon, TrashIcon, UndoIcon, UserIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {ListRow} from '../../ui/list-row';
import {Pressable} from '../../ui/pressable';
import {Sheet} from '../../ui/sheet';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {ConversationHandlers, QuickReaction} from './conversation-props';

interface MessageSheetProps {
  /** The pressed message as it is by now. */
  item: ChatMessageItem;
  /**
   * Shown in the given order, with the emoji as the React key, so no emoji may stand here twice.
   */
  quickReactions: readonly QuickReaction[];
  /** The message that is being taken back. */
  undoingMsgId: string | null;
  handlers: ConversationHandlers;
}

/** What can be done with one message. */
export function MessageSheet({item, quickReactions, undoingMsgId, handlers}: MessageSheetProps) {
  const {msg} = item;
  const {msgId, senderId, senderName, outgoing, recalled, mediaKind, selfReaction} = msg;
  const {colors} = useTheme();
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const ask = useAsk();
  // The message's own words, or '' when there are none. The empty string is what hides the filter
  // and copy actions below, so a bare photo offers neither.
  const content = readCaption(msg) ?? '';
  const sender = outgoing ? 'Bạn' : senderName;
  // The null check makes this false whenever nothing is being taken back, whatever `msgId` holds.
  const isUndoing = undoingMsgId !== null && undoingMsgId === msgId;
  // The first that fits wins: the recall notice, the caption, the kind of media, a general name.
  // `||` is needed rather than `??`, as an empty caption must fall through: a photo without words
  // gives “Hình ảnh”.
  const snippet = recalled ? 'Tin đã thu hồi' : content || (mediaKind && MEDIA_NAMES[mediaKind]) || 'Tin nhắn Zalo';

  /** The sheet is gone before anything else opens. */
  const closing = (act: () => void) => () => {
    // The action works on values caught in this render, such as `msg` and `content`, so it can go
    // on after the sheet has closed. A promise returned by `act` isn't awaited.
    handlers.closeSheet();
    act();
  };
  // The order here is the order on screen. A condition that fails leaves false in its place, which
  // the filter below takes out. The red actions stand together at the end, which the spacing
  // between the rows relies on.
  const actions: (Action | false | undefined)[] = [
    !recalled && {icon: ChatIcon, title: 'Trả lời', act: () => handlers.setQuoteTarget(msg)},
    !recalled && {
      icon: BroadcastIcon,
      tone: 'accent',
      title: 'Bắn cuốc',
      // Offered even without a caption, in which case the handler gets an empty string.
      act() {
        hapticMedium();
        handlers.onOpenSmartBroadcast(content);
      },
    },
    !recalled &&
      content !== '' && {
        icon: PlusIcon,
        title: 'Tạo bộ lọc từ tin này',
        act: () => handlers.onCreateFilterFromMessage(content),
      },
    !recalled && content !== '' && {icon: CopyIcon, title: 'Sao chép', act: () => handlers.onCopyMessageText(content)},
    canRecallZaloMessage(msg) && {
      icon: UndoIcon,
      tone: 'accent',
      title: isUndoing ? 'Đang thu hồi...' : 'Thu hồi',
      disabled: isUndoing,
      // While the recall is under way the row stays visible but disabled, so a second press can't
      // start another one for the same message.
      act: () => handlers.onUndoMessage(msg),
    },
    !outgoing &&
      senderId !== '' && {
        icon: UserIcon,
        tone: 'bad',
        title: 'Chặn người gửi',
        // Blocking goes by the sender's id, so the action is left out when that is empty. A
        // recalled message still offers it, as its sender is known all the same.
        async act() {
          const isSure = await confirmLoss(ask, {
            title: 'Chặn người gửi?',
            message: `Chặn “${senderName}”? Tin nhắn từ người này sẽ không bật cảnh báo cuốc xe nữa.`,
            lose: 'Chặn người gửi',
          });
          // Saying no ends it here without a trace; the sheet is already closed and doesn't come
          // back.
          if (!isSure) return;
          hapticLight();
          handlers.onAddBlockedSender(senderId, senderName);
        },
      },
    {
      icon: TrashIcon,
      tone: 'bad',
      title: 'Xoá khỏi máy',
      // The one action with no condition, so the list is never empty, not even for an own message
      // that was recalled.
      async act() {
        const isSure = await confirmLoss(ask, {
          title: 'Xoá tin nhắn khỏi máy?',
          message: `Xoá tin nhắn của “${sender}” khỏi máy này? Thao tác này không thể hoàn tác.`,
          lose: 'Xoá khỏi máy',
        });
        if (!isSure) return;
        hapticLight();
        handlers.onDeleteMessage(msg);
      },
    },
  ];
  // The rows look at their neighbour, `offered[at - 1]`, so the dropped entries have to be gone
  // first. A red row gets space above it only if the one before isn't red: with block and delete
  // both offered, block gets the space and delete doesn't. The recall row has a fixed key because
  // its title changes while it runs, and a key made from the title would mount a new row.
  const offered = actions.filter(action => typeof action === 'object');

  return (
    <Sheet title={sender} line={snippet} closeLabel="Đóng bảng tuỳ chọn" onClose={handlers.closeSheet}>
      {!recalled && (
        <View style={styles.reactions}>
          <View style={styles.label}>
            <SmileIcon size={18} color={colors.textSecondary} />
            <Txt kind="tag" tone="soft">
              Thả biểu cảm
            </Txt>
          </View>
          <View style={styles.line}>
            {quickReactions.map(({emoji, labelVi}) => (
              <Pressable
                key={emoji}
                role="button"
                aria-label={`Thả biểu cảm ${labelVi}`}
                aria-selected={emoji === selfReaction}
                onPress={closing(() => {
                  // Hands over the whole `item`, as the pills in the message row do, so both ways
                  // of reacting reach the handler with the same arguments.
                  hapticLight();
                  handlers.onReactToMessage(item, emoji);
                })}
                style={({pressed}) => [
                  styles.reaction,
                  emoji === selfReaction && styles.mine,
                  pressed && styles.pressed,
                ]}
              >
                <Txt kind="emoji">{emoji}</Txt>
              </Pressable>
            ))}
          </View>
        </View>
      )}
      <View style={isWide && styles.columns}>
        {offered.map(({act, ...row}, at) => (
          <View
            key={row.icon === UndoIcon ? 'undo' : row.title}
            style={isWide ? styles.half : row.tone === 'bad' && offered[at - 1]?.tone !== 'bad' && styles.apart}
          >
            <ListRow {...row} onPress={closing(act)} />
          </View>
        ))}
      </View>
    </Sheet>
  );
}

/**
 * Picks its fields from the props of `ListRow`, so that an action without its `act` can be spread
 * straight into a row. `act` stays apart because it has to be wrapped in `closing` first.
 */
interface Action extends Pick<ComponentProps<typeof ListRow>, 'icon' | 'title' | 'tone' | 'disabled'> {
  act: () => void;
}

/**
 * `half` makes two columns on a wide landscape screen, where the extra space of `apart` isn't
 * used. The reactions share the line's width equally through `flex: 1`.
 */
const useStyles = themed(colors => ({
  reactions: {gap: 6, paddingHorizontal: SPACE.lg, paddingBottom: SPACE.sm},
  label: {flexDirection: 'row', alignItems: 'center', gap: 6},
  line: {flexDirection: 'row', gap: SPACE.sm},
  reaction: {
    flex: 1,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: RADIUS.md,
    backgroundColor: colors.surfaceElevated,
  },
  mine: {borderColor: colors.gold, backgroundColor: colors.goldSoft},
  pressed: {backgroundColor: colors.surfacePressed},
  columns: {flexDirection: 'row', flexWrap: 'wrap'},
  half: {width: '50%'},
  apart: {marginTop: SPACE.sm},
}));
