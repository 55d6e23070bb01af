/*
 * Draws the part of a message that is not its plain text: voice notes, places, contact cards,
 * videos, files, stickers and photos. `mediumOf` sorts the message into one kind, `draw` picks the
 * matching entry of `DRAWN`, and that entry hands what it needs on to a small component. Files,
 * places and contacts share the frame `Thing`. Presses go out through `handlers`; no component
 * here keeps state, so playing and transcribing are seen through the props.
 */
import type {ComponentType, ReactNode} from 'react';
import {Image, View} from 'react-native';
import {toAlbumPhotoEntry} from '../../model/chat/albums';
import type {AlbumPhotoEntry, ChatMessageItem} from '../../model/chat/conversation';
import {MEDIA_NAMES} from '../../model/chat/message-texts';
import {type Medium, type MediumKind, mediumOf} from '../../store/chat-medium';
import type {ChatContactCard, ChatFileAttachment, ChatLocation, ChatSticker, ChatVideo} from '../../store/chat-message';
import {Button} from '../../ui/button';
import {
  ChatIcon,
  FileIcon,
  type IconProps,
  MapPinIcon,
  MicIcon,
  NavigationIcon,
  PhoneIcon,
  PlayIcon,
  SmileIcon,
  StopIcon,
} from '../../ui/icons';
import {Pressable} from '../../ui/pressable';
import {Tag} from '../../ui/tag';
import {RADIUS, SPACE, themed, useTheme} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import type {ConversationHandlers} from './conversation-props';
import {formatFileExtensionBadge, formatFileSize, formatMediaDuration} from './media-labels';
import {renderTextWithMentions} from './mention-text';

interface MediaProps {
  item: ChatMessageItem;
  /**
   * Of the drawers below, only the voice note looks at it.
   */
  isPlaying: boolean;
  handlers: ConversationHandlers;
}

/** Whatever a message brings beside its words. */
export const MessageMedia = (props: MediaProps) => draw(mediumOf(props.item.msg), props);

/**
 * `K` ties a medium to the drawer of the same kind. Without it the lookup would be a union of
 * functions, and TypeScript would not accept the medium as argument for all of them.
 */
const draw = <K extends MediumKind>(medium: Medium<K>, props: MediaProps) => DRAWN[medium.kind](medium, props);

/**
 * A kind added to `MediumKind` fails to compile until it has a drawer here.
 */
const DRAWN: {[K in MediumKind]: (medium: Medium<K>, props: MediaProps) => ReactNode} = {
  voice: (_, props) => <VoiceNote {...props} />,
  location: ({location}, {handlers}) => <Place location={location} handlers={handlers} />,
  contact: ({contact}, {handlers}) => <Contact contact={contact} handlers={handlers} />,
  video: ({video}, {handlers}) => <Video video={video} handlers={handlers} />,
  file: ({file}, {handlers}) => <File file={file} handlers={handlers} />,
  sticker: ({sticker}) => <Sticker sticker={sticker} />,
  // A photo outside an album is turned into a list of one, so `Photos` is given at least one
  // entry.
  photo: (_, {item: {msg, albumPhotos}, handlers}) => (
    <Photos photos={albumPhotos.length > 0 ? albumPhotos : [toAlbumPhotoEntry(msg)]} handlers={handlers} />
  ),
  // Draws nothing for plain text. When `missing` is set and has a name, the name shows in place of
  // the medium.
  text: ({missing}) =>
    missing &&
    MEDIA_NAMES[missing] && (
      <Txt kind="tag" tone="soft">
        {MEDIA_NAMES[missing]}
      </Txt>
    ),
};

type Handled<T> = T & {handlers: ConversationHandlers};

function Video({video, handlers}: Handled<{video: ChatVideo}>) {
  const styles = useStyles();
  const {white} = useTheme().colors;
  // Shared by the picture and the button, so both open the same link.
  const open = () => handlers.openLinkSafely(video.url, 'video');
  // Unknown values come back as empty strings and are dropped. 65,000 ms and 1536 bytes leave
  // '1:05' and '2 KB'; one has a colon and the other a unit, so the texts can serve as keys.
  const facts = [formatMediaDuration(video.durationMs), formatFileSize(video.fileSize)].filter(Boolean);
  return (
    <View style={styles.video}>
      <Pressable role="button" aria-label="Mở video" onPress={open} style={styles.preview}>
        {!!video.thumbUrl && <Image source={{uri: video.thumbUrl}} resizeMode="cover" style={styles.whole} />}
        <View style={styles.play}>
          <PlayIcon size={24} color={white} />
        </View>
        <View style={styles.facts}>
          {facts.map(fact => (
            <View key={fact} style={styles.onPhoto}>
              <Txt kind="tag" style={styles.white}>
                {fact}
              </Txt>
            </View>
          ))}
        </View>
      </Pressable>
      <Button small icon={PlayIcon} label="Mở video" onPress={open} />
    </View>
  );
}

/**
 * An unknown size gives an empty line, which `Thing` leaves out, so the badge stands alone.
 */
const File = ({file, handlers}: Handled<{file: ChatFileAttachment}>) => (
  <Thing
    icon={FileIcon}
    title={file.fileName || 'Tệp đính kèm'}
    badge={formatFileExtensionBadge(file)}
    line={formatFileSize(file.fileSize)}
  >
    <Button small label="Mở tệp" onPress={() => handlers.openLinkSafely(file.url, 'tệp')} />
  </Thing>
);

/** A sticker's picture comes later: nobody but the messenger knows where it is. */
function Sticker({sticker: {url}}: {sticker: ChatSticker}) {
  const styles = useStyles();
  const {colors} = useTheme();
  // Without a url the box with the smiley holds the place; it is 96 high against 112 for the
  // picture, so the message grows a little once the picture comes.
  if (url)
    return <Image accessibilityLabel="Nhãn dán" source={{uri: url}} resizeMode="contain" style={styles.sticker} />;
  return (
    <View style={styles.noSticker}>
      <SmileIcon size={22} color={colors.textSecondary} />
      <Txt kind="note" tone="soft">
        Nhãn dán
      </Txt>
    </View>
  );
}

function Place({location: {lat, lng, title = '', address = ''}, handlers}: Handled<{location: ChatLocation}>) {
  // The address wins. A title without an address gets no second line, and with neither the
  // coordinates stand in to five decimals: 16.05 and 108.2 read as '16.05000, 108.20000'.
  const where = address.trim() || (title.trim() ? undefined : `${lat.toFixed(5)}, ${lng.toFixed(5)}`);
  return (
    <Thing icon={MapPinIcon} title={title.trim() || 'Vị trí đã ghim'} line={where}>
      <Button
        small
        icon={NavigationIcon}
        label="Dẫn đường tới điểm này"
        onPress={() => handlers.onOpenLocationMaps(lat, lng)}
      />
    </Thing>
  );
}

function Contact({contact, handlers}: Handled<{contact: ChatContactCard}>) {
  // A phone of blanks counts as none: the buttons go, and the line says what the card is. The
  // handlers get the trimmed number.
  const phone = contact.phone?.trim();
  return (
    <Thing icon={PhoneIcon} title={contact.name} line={phone || 'Danh thiếp Zalo'}>
      {!!phone && (
        <>
          <Button small look="good" icon={PhoneIcon} label="Gọi" onPress={() => handlers.onCallPhone(phone)} />
          <Button small icon={ChatIcon} label="Nhắn Zalo" onPress={() => handlers.onOpenZaloChat(phone)} />
        </>
      )}
    </Thing>
  );
}

interface ThingProps {
  icon: ComponentType<IconProps>;
  title: string;
  /** Before the line. */
  badge?: string;
  /**
   * Left out when undefined or empty.
   */
  line?: string | undefined;
  /**
   * False, as for a contact without a phone, also drops the row of buttons and its gap.
   */
  children: ReactNode;
}

/** What it is, what is known of it, and what can be done with it. */
function Thing({icon: Icon, title, badge, line, children}: ThingProps) {
  const {colors} = useTheme();
  const styles = useStyles();
  return (
    <View style={styles.thing}>
      <View style={styles.line}>
        <Icon size={22} color={colors.textSecondary} />
        <View style={styles.texts}>
          <Txt kind="label" lines={1}>
            {title}
          </Txt>
          <View style={styles.line}>
            {!!badge && <Tag label={badge} />}
            {!!line && (
              <Txt kind="note" tone="soft" lines={2} style={styles.texts}>
                {line}
              </Txt>
            )}
          </View>
        </View>
      </View>
      {children && <View style={styles.buttons}>{children}</View>}
    </View>
  );
}

/** One, or the first four of an album. */
function Photos({photos, handlers}: Handled<{photos: readonly AlbumPhotoEntry[]}>) {
  const styles = useStyles();
  // Passes the whole album with the index, so the sheet also receives the photos beyond the
  // fourth.
  const open = (index: number) => handlers.openSheet({kind: 'photo', photos, index});
  const [first] = photos;
  if (photos.length === 1 && first) {
    return (
      <Pressable role="button" onPress={() => open(0)} style={styles.photo}>
        <Image source={{uri: first.thumbUrl ?? first.url}} resizeMode="cover" style={styles.whole} />
        <View style={[styles.onPhoto, styles.hint]}>
          <Txt kind="tag" style={styles.white}>
            Chạm phóng to
          </Txt>
        </View>
      </Pressable>
    );
  }
  // Below zero for two or three photos, and then not shown. Seven photos give 3, so the fourth
  // tile carries '+3' and still opens at index 3.
  const more = photos.length - 4;
  return (
    <View style={styles.album}>
      {photos.slice(0, 4).map((photo, index) => (
        <Pressable
          key={photo.msgId ?? photo.url}
          role="button"
          aria-label={`Xem ảnh ${index + 1} trên ${photos.length}`}
          onPress={() => open(index)}
          style={styles.tile}
        >
          <Image source={{uri: photo.thumbUrl ?? photo.url}} resizeMode="cover" style={styles.whole} />
          {index === 3 && more > 0 && (
            <View style={styles.more}>
              <Txt kind="title" style={styles.white}>
                +{more}
              </Txt>
            </View>
          )}
        </Pressable>
      ))}
    </View>
  );
}

function VoiceNote({item: {msg}, isPlaying, handlers}: MediaProps) {
  const {msgId, voiceUrl, voiceTranscript = '', sttStatus, isSelfSent} = msg;
  const {colors} = useTheme();
  const styles = useStyles();
  // Empty when the duration is unknown, and the labels below then go without it.
  const length = formatMediaDuration(msg.voiceDurationMs);
  const isPending = sttStatus === 'pending';
  const isWritten = voiceTranscript.trim() !== '';
  // Offered while there is no text, and also beside a text whose status is pending, idle or
  // failed. A text with any other status is taken as final. While pending, the button stays in
  // sight but is disabled.
  const canTranscribe = !isWritten || isPending || sttStatus === 'idle' || sttStatus === 'failed';
  // The play button needs a url or a note the driver sent himself; transcribing needs the url in
  // both cases. The driver's own note without a url thus gets the first button but not the second.
  return (
    <View style={styles.thing}>
      <View style={styles.line}>
        <MicIcon size={18} color={colors.textSecondary} />
        <Txt kind="note" tone="soft">
          Tin nhắn thoại{length && ` • ${length}`}
        </Txt>
      </View>
      {(voiceUrl || isSelfSent) && (
        <View style={styles.buttons}>
          <Button
            small
            icon={isPlaying ? StopIcon : PlayIcon}
            label={isPlaying ? 'Dừng' : length ? `Nghe thoại (${length})` : 'Nghe thoại'}
            onPress={() => (isPlaying ? handlers.onStopVoiceNote() : handlers.onPlayVoiceMessage(msg))}
          />
          {!!voiceUrl && canTranscribe && (
            <Button
              small
              disabled={isPending}
              label={isPending ? 'Đang dịch...' : sttStatus === 'failed' ? 'Thử dịch lại' : 'Dịch thoại'}
              onPress={() => handlers.onTranscribeVoiceNote(msgId, voiceUrl)}
            />
          )}
        </View>
      )}
      {isWritten ? (
        renderTextWithMentions(voiceTranscript)
      ) : (
        <Txt kind="note" tone="soft">
          {HINTS.get(sttStatus) ?? 'Bấm Dịch thoại hoặc Nghe thoại để xem nội dung'}
        </Txt>
      )}
    </View>
  );
}

/** Dark enough for white words whatever the photo shows. */
const OVER_PHOTO = 'rgba(12, 12, 14, 0.72)';

/**
 * Looked up only while there is no text. A status without an entry, undefined included, falls to
 * the general hint.
 */
const HINTS = new Map<string | undefined, string>([
  ['pending', 'Đang dịch thoại sang chữ...'],
  ['failed', 'Chưa dịch được — bấm Thử dịch lại hoặc Nghe thoại'],
]);

/**
 * `whole` fills its parent, so the parent must have a height of its own. The margin of -24 is half
 * of the play circle's 48 and centres it. Tiles with a basis of 45% stand two to a row, as three
 * would need 135%, and a third tile alone in its row grows to the full width.
 */
const useStyles = themed(colors => ({
  whole: {width: '100%', height: '100%'},
  thing: {gap: SPACE.sm},
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.sm},
  texts: {flexShrink: 1},
  buttons: {flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.sm},

  video: {width: 280, maxWidth: '100%', gap: SPACE.sm},
  preview: {
    height: 156,
    overflow: 'hidden',
    borderRadius: RADIUS.md,
    backgroundColor: colors.surfaceMuted,
  },
  play: {
    position: 'absolute',
    top: '50%',
    left: '50%',
    width: 48,
    height: 48,
    margin: -24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: RADIUS.pill,
    backgroundColor: OVER_PHOTO,
  },
  facts: {position: 'absolute', left: SPACE.sm, right: SPACE.sm, bottom: SPACE.sm, flexDirection: 'row', gap: SPACE.sm},
  onPhoto: {paddingHorizontal: SPACE.sm, borderRadius: RADIUS.pill, backgroundColor: OVER_PHOTO},
  white: {color: colors.white},

  sticker: {width: 112, height: 112},
  noSticker: {
    width: 112,
    height: 96,
    alignItems: 'center',
    justifyContent: 'center',
    gap: SPACE.xs,
    borderRadius: RADIUS.md,
    backgroundColor: colors.skySoft,
  },

  photo: {
    width: 204,
    maxWidth: '100%',
    height: 150,
    overflow: 'hidden',
    borderRadius: RADIUS.md,
    backgroundColor: colors.surfaceMuted,
  },
  hint: {position: 'absolute', right: SPACE.sm, bottom: SPACE.sm},
  album: {width: 268, maxWidth: '100%', flexDirection: 'row', flexWrap: 'wrap', gap: SPACE.xs},
  tile: {
    flexGrow: 1,
    flexBasis: '45%',
    height: 114,
    overflow: 'hidden',
    borderRadius: RADIUS.sm,
    backgroundColor: colors.surfaceMuted,
  },
  more: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: 0,
    right: 0,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: OVER_PHOTO,
  },
}));
