/*
 * Draws one chat message as a bubble and reports what the driver does with it through `handlers`,
 * keeping no state of its own. `MessageRow` gathers the message's spread props back into `item`
 * and passes that on to the parts in the bubble: quote, media, words and reactions. A recalled
 * message keeps its head line, but a fixed notice stands in place of those parts. Swiping picks
 * the message as the one to reply to, while a long press and the three dots both open the same
 * sheet.
 */
import {memo} from 'react';
import {View} from 'react-native';
import {formatTimeOfDay} from '../../base/day-texts';
import type {ChatMessageItem} from '../../model/chat/conversation';
import {textBelowMedium} from '../../model/chat/message-texts';
import {Avatar} from '../../ui/avatar';
import {IconButton} from '../../ui/button';
import {hapticLight, hapticMedium, withHaptic} from '../../ui/haptics';
import {MoreDotsIcon} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {ConversationHandlers} from './conversation-props';
import {renderTextWithMentions} from './mention-text';
import {MessageMedia} from './message-media';
import {SwipeableChatBubble} from './swipeable-chat-bubble';

/**
 * The item's fields come in as separate props, because `memo` compares props one by one by
 * identity. A caller may therefore build a new wrapper object and still spare the row a redraw, as
 * long as `msg` and the other fields are the same objects.
 */
interface MessageRowProps extends ChatMessageItem {
  isPlaying: boolean;
  /** The driver was led to it. */
  isHighlighted: boolean;
  /**
   * Must keep its identity between renders of the list, or `memo` finds a changed prop and redraws
   * the row.
   */
  handlers: ConversationHandlers;
  /**
   * Gets the message that holds the quote, not the quoted one, so finding the target is the
   * caller's work.
   */
  jumpToQuotedMessage: (quoting: ChatMessageItem['msg']) => void;
}

/** A row is drawn anew only when its own message changes. */
export const MessageRow = memo(function MessageRow({
  isPlaying,
  isHighlighted,
  handlers,
  jumpToQuotedMessage,
  ...item
}: MessageRowProps) {
  const {msg} = item;
  const styles = useStyles();
  // Either flag is enough to put the message on the right, without avatar, sender name or swipe to
  // reply.
  const isOwn = msg.outgoing || msg.isSelfSent;
  // Shared by the long press and the dots, so both hand over the same `item` and open the same
  // sheet.
  const openSheet = () => handlers.openSheet({kind: 'message', item});
  return (
    <View style={[styles.row, isOwn && styles.own]}>
      {!isOwn && <Avatar name={msg.senderName} size={32} />}
      <SwipeableChatBubble
        enabled={!isOwn && !msg.recalled}
        onSwipeReply={withHaptic(() => handlers.setQuoteTarget(msg))}
        style={styles.place}
      >
        <Pressable
          // A screen reader reads what stands in it, and finds the same behind the three dots.
          accessible={false}
          tabIndex={-1}
          delayLongPress={260}
          onLongPress={() => {
            // A long press shows no pressed button, so the stronger tick tells the finger that the
            // 260 ms are over. It comes before the sheet opens.
            hapticMedium();
            openSheet();
          }}
          style={[
            styles.bubble,
            isOwn ? styles.ownBubble : styles.otherBubble,
            msg.recalled && styles.recalled,
            isHighlighted && styles.highlighted,
          ]}
        >
          <View style={styles.head}>
            <View style={styles.sender}>
              {!isOwn && (
                <Txt kind="tag" tone="soft" lines={1}>
                  {msg.senderName}
                </Txt>
              )}
              {!isOwn && msg.isMention && !msg.recalled && (
                <Txt kind="tag" tone="accent">
                  Nhắc tên bạn
                </Txt>
              )}
            </View>
            <Txt kind="note" tone="soft">
              {formatTimeOfDay(msg.timestampMs)}
            </Txt>
            <IconButton
              bare
              icon={MoreDotsIcon}
              tone="soft"
              label="Tuỳ chọn tin nhắn"
              onPress={withHaptic(openSheet)}
              style={styles.dots}
            />
          </View>
          {msg.recalled ? (
            <Txt tone="soft" style={styles.italic}>
              Tin đã thu hồi
            </Txt>
          ) : (
            <>
              {!!msg.quotePreview && <Quote text={msg.quotePreview} onPress={() => jumpToQuotedMessage(msg)} />}
              <MessageMedia item={item} isPlaying={isPlaying} handlers={handlers} />
              <Words item={item} />
              <Reactions item={item} handlers={handlers} />
            </>
          )}
        </Pressable>
      </SwipeableChatBubble>
    </View>
  );
});

/**
 * Drawn only for a quote preview that isn't empty and a message that isn't recalled. It knows
 * nothing of the message: the row binds `msg` into `onPress`, so the press leads from the quoting
 * message to the quoted one.
 */
function Quote({text, onPress}: {text: string; onPress: () => void}) {
  const styles = useStyles();
  return (
    <Pressable
      role="button"
      aria-label="Đi tới tin nhắn được trích dẫn"
      onPress={onPress}
      style={({pressed}) => [styles.quote, pressed && styles.pressed]}
    >
      <Txt kind="note" tone="soft" lines={2}>
        “{text}”
      </Txt>
    </Pressable>
  );
}

/**
 * Gives null for empty text instead of an empty element, which would still take up one `gap` in
 * the bubble's column.
 */
function Words({item}: {item: ChatMessageItem}) {
  const text = textBelowMedium(item);
  return text ? renderTextWithMentions(text) : null;
}

/**
 * Shows one pill for each emoji with a count above zero, in the order of the map's entries. A
 * press goes to the same handler as the emoji line of the message sheet.
 */
function Reactions({item, handlers}: {item: ChatMessageItem; handlers: ConversationHandlers}) {
  const styles = useStyles();
  // A message without a reactions map counts as one with an empty map, since `Object.entries`
  // would throw on undefined.
  const {reactions = {}, selfReaction, outgoing, isSelfSent} = item.msg;
  // An emoji whose count has fallen to zero may still stand in the map: {👍: 2, 😮: 0} leaves one
  // pill, “👍 2”.
  const given = Object.entries(reactions).filter(([, count]) => count > 0);
  // Returning null matters here too: an empty line of pills would leave a gap at the foot of the
  // bubble. The hook above has to stay above this early return.
  if (given.length === 0) return null;
  return (
    <View style={styles.reactions}>
      {given.map(([emoji, count]) => {
        // At most one pill can match, as `selfReaction` is compared with the map's unique keys.
        const isMine = emoji === selfReaction;
        return (
          <Pressable
            key={emoji}
            role="button"
            aria-selected={isMine}
            onPress={() => {
              // The emoji is passed on even when it is already the driver's own, so the handler
              // has to decide what a second press means.
              hapticLight();
              handlers.onReactToMessage(item, emoji);
            }}
            style={styles.reaction}
          >
            <View style={[styles.pill, (outgoing || isSelfSent) && styles.onOwn, isMine && styles.mine]}>
              <Txt kind="tag" tone={isMine ? 'accent' : 'soft'}>
                {emoji} {count}
              </Txt>
            </View>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * The order in which the row lists these styles counts, as later ones win: `recalled` clears the
 * fill of either bubble, and `highlighted` comes last so that its gold border shows on a recalled
 * message too. Bubbles and pills have a border of width 1 even where it is transparent, so gaining
 * a colour doesn't shift the text. A reaction's press area is 44 high around a pill of 28, and its
 * negative margin takes back some of the extra height between lines.
 */
const useStyles = themed((colors, isLight) => ({
  row: {flexDirection: 'row', gap: SPACE.sm, paddingVertical: SPACE.xs},
  own: {justifyContent: 'flex-end'},
  place: {flexShrink: 1, minWidth: 112, maxWidth: '88%'},
  bubble: {
    gap: SPACE.xs,
    userSelect: 'none',
    paddingVertical: SPACE.sm,
    paddingHorizontal: SPACE.md,
    borderWidth: 1,
    borderRadius: RADIUS.lg,
  },
  otherBubble: {
    borderTopLeftRadius: 6,
    borderColor: isLight ? 'transparent' : colors.hairline,
    backgroundColor: colors.surface,
  },
  ownBubble: {
    borderTopRightRadius: 6,
    borderColor: isLight ? 'transparent' : colors.hairline,
    backgroundColor: colors.ownBubble,
  },
  recalled: {borderColor: colors.hairline, backgroundColor: 'transparent'},
  highlighted: {borderColor: colors.gold},
  head: {flexDirection: 'row', gap: SPACE.sm},
  sender: {flexGrow: 1, flexShrink: 1},
  // As high as a thumb needs, in a line that is as high as its words.
  dots: {marginVertical: -12, marginLeft: -SPACE.md, marginRight: -SPACE.md},
  italic: {fontStyle: 'italic'},
  quote: {
    minHeight: 44,
    justifyContent: 'center',
    paddingLeft: 10,
    borderLeftWidth: 3,
    borderColor: colors.goldBorder,
  },
  pressed: {opacity: 0.6},
  reactions: {flexDirection: 'row', flexWrap: 'wrap', columnGap: 6},
  reaction: {minWidth: 44, minHeight: 44, justifyContent: 'center', marginVertical: -SPACE.xs},
  pill: {
    height: 28,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 9,
    borderWidth: 1,
    borderColor: 'transparent',
    borderRadius: RADIUS.pill,
    backgroundColor: colors.surfaceElevated,
  },
  onOwn: {backgroundColor: colors.surface},
  mine: {borderColor: colors.gold, backgroundColor: colors.goldSoft},
}));
