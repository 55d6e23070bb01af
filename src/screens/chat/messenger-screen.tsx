/*
 * Chooses what the messenger tab shows and lays at most one of its sheets on top. `OpenView` goes
 * through the states in order: switched off, not linked, the full web page, the groups, and at
 * last the conversations. `ZaloDirectScreen` passes its props down whole, so the views and sheets
 * read the same state and answer through the same `handlers`. The only state kept here is that of
 * the groups view.
 */
import {type ReactNode, useState} from 'react';
import {View} from 'react-native';
import {type ChatGroup, readGroupSettings} from '../../model/chat/group-settings';
import {Button, IconButton} from '../../ui/button';
import {Card} from '../../ui/card';
import {withHaptic} from '../../ui/haptics';
import {GroupsMiniIcon, MoreVerticalIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {useOneModal} from '../../ui/one-modal';
import {TabScreenHeader} from '../../ui/tab-screen-header';
import {SPACE, themed} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {useBack} from '../../ui/use-back';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {ReplyTemplatePickerModal} from '../reply-templates/reply-template-picker';
import {BlockedSendersSheet} from './blocked-senders-sheet';
import {describeConnection, StatusDot} from './connection-status';
import {GroupSettingsSheet} from './group-settings-sheet';
import {FIRST_GROUPS_VIEW, GroupsView} from './groups-view';
import {OptionsSheet} from './options-sheet';
import type {MessengerProps} from './props';
import {QrLogin} from './qr-login';
import {WebPageScreen} from './web-page';

/** The messenger's tab: the login, the groups that the driver watches, and his conversations. */
export function ZaloDirectScreen(props: MessengerProps) {
  const {sheet, isWebPageShown, handlers} = props;
  const styles = useStyles();
  // Decides which sheet is drawn, while `sheet` carries its data. The sheets that need groups test
  // both, so that TypeScript knows `sheet.groups` exists and nothing is drawn if the two disagree.
  const layer = useOneModal(sheet?.kind ?? null);
  useBack(() => {
    // The result tells whether the back press was used up: true when it closed the web page, false
    // when there was none to close.
    if (isWebPageShown) handlers.showWebPage(false);
    return isWebPageShown;
  });
  return (
    <View style={styles.screen}>
      <OpenView {...props} />
      {layer === 'options' && <OptionsSheet {...props} />}
      {layer === 'blocked' && <BlockedSendersSheet {...props} />}
      {layer === 'groups' && sheet?.kind === 'groups' && <GroupSettingsSheet {...props} groups={sheet.groups} />}
      {layer === 'templates' && sheet?.kind === 'templates' && <GroupTemplates {...props} groups={sheet.groups} />}
    </View>
  );
}

/**
 * Picks one reply template for all the given groups at once. Closing it opens the group settings
 * again for the same groups, so the driver returns to where he came from. The subtitle is the name
 * for a single group and a count otherwise, such as “3 nhóm đã chọn”.
 */
function GroupTemplates({groups, handlers, ...props}: MessengerProps & {groups: readonly ChatGroup[]}) {
  return (
    <ReplyTemplatePickerModal
      subtitle={groups.length === 1 ? groups[0]?.groupName : `${groups.length} nhóm đã chọn`}
      allowInheritGlobal
      globalTemplateId={props.defaultReplyTemplateId}
      selectedTemplateId={readGroupSettings(groups, props.groupRules).replyTemplateId}
      baseReplyText={props.defaultReplyText}
      customTemplates={props.customReplyTemplates}
      onSelectTemplate={id => handlers.setReplyTemplate(groups, id)}
      onSaveCustomTemplates={handlers.onSaveCustomReplyTemplates}
      onClose={() => handlers.openSheet({kind: 'groups', groups})}
    />
  );
}

/**
 * The order of the checks is the rule: each view may rely on the ones before it having been
 * passed. The conversations, for instance, are reached only when the connection is enabled and a
 * session is linked.
 */
function OpenView(props: MessengerProps) {
  const {isEnabled, hasLinkedSession, WebPage, isWebPageShown, subView, conversations, handlers} = props;
  const {isRoomOpen, isKeyboardOpen} = props;
  const isWide = useIsLandscapeWide();
  // Kept here and not in `GroupsView`, which unmounts when the driver goes over to his
  // conversations; this way he finds the groups as he left them. As a hook it must stand above the
  // early returns.
  const [groupsView, setGroupsView] = useState(FIRST_GROUPS_VIEW);
  if (!isEnabled) return <SwitchedOff {...props} />;
  // Without a session the dot never shows `ok`: any tone other than `warn` is turned into `idle`.
  if (!hasLinkedSession)
    return (
      <>
        <Header
          {...props}
          tone={describeConnection(props).tone === 'warn' ? 'warn' : 'idle'}
          line="Kết nối Zalo qua mã QR"
        />
        <QrLogin {...props} />
      </>
    );
  // `WebPage` may be absent, and then a request for the page is passed over and the view below is
  // shown.
  if (isWebPageShown && WebPage) return <WebPageScreen WebPage={WebPage} onClose={() => handlers.showWebPage(false)} />;
  // Past this point the inbox header depends on the room left. A wide screen hides it while the
  // keyboard is open, any other while a room is open, and `conversations` is drawn in both cases.
  if (subView === 'GROUPS') return <GroupsView {...props} state={groupsView} onChangeState={setGroupsView} />;
  return (
    <>
      {(isWide ? !isKeyboardOpen : !isRoomOpen) && <InboxHeader {...props} />}
      {conversations}
    </>
  );
}

function InboxHeader(props: MessengerProps) {
  // A lost connection takes over the line and the dot, but the button keeps the count. With no
  // group watched, the line asks for a choice and the button turns to the accent tone.
  const {isReconnecting, watchedGroupCount: count, handlers} = props;
  const line = count > 0 ? `Đang theo dõi ${count} nhóm` : 'Chọn nhóm để nhận tin';
  return (
    <Header
      {...props}
      tone={isReconnecting ? 'warn' : 'ok'}
      line={isReconnecting ? 'Mất kết nối Zalo — đang thử kết nối lại...' : line}
      button={
        <IconButton
          icon={GroupsMiniIcon}
          label="Chọn nhóm theo dõi"
          count={`Nhóm (${count})`}
          tone={count > 0 ? 'plain' : 'accent'}
          onPress={withHaptic(handlers.openGroups)}
        />
      }
    />
  );
}

/**
 * Asks for `handlers` alone out of the messenger's props, so callers can spread everything they
 * have and then set `tone` and `line`.
 */
interface HeaderProps extends Pick<MessengerProps, 'handlers'> {
  tone: 'ok' | 'warn' | 'idle';
  line: string;
  button?: ReactNode;
}

/**
 * The options button is part of the header itself, so the options can be reached even while the
 * connection is off or not yet linked.
 */
const Header = ({tone, line, button, handlers}: HeaderProps) => (
  <TabScreenHeader
    title="Tin nhắn"
    titleSuffix={<StatusDot tone={tone} />}
    subtitle={line}
    right={
      <>
        {button}
        <IconButton
          icon={MoreVerticalIcon}
          label="Tuỳ chọn Zalo"
          onPress={withHaptic(() => handlers.openSheet({kind: 'options'}))}
        />
      </>
    }
  />
);

/**
 * The button calls `onToggleEnabled` without asking first, as nothing is lost by switching on.
 * That handler flips the state, so it belongs here only because this view is shown while the
 * connection is off.
 */
function SwitchedOff(props: MessengerProps) {
  const styles = useStyles();
  return (
    <>
      <Header {...props} tone="idle" line="Chưa bật kết nối Zalo" />
      <VisibleScrollView contentContainerStyle={styles.content}>
        <Card style={styles.card}>
          <Txt kind="title">Kết nối Zalo Trực tiếp</Txt>
          <Txt tone="soft">Quét mã QR để đọc tin nhóm, dịch tin thoại, trả lời trích dẫn và bắn cuốc tức thì.</Txt>
          <Button big look="primary" label="Bật & Quét mã QR" onPress={props.handlers.onToggleEnabled} />
        </Card>
      </VisibleScrollView>
    </>
  );
}

/**
 * The card fills a narrow screen and stays centred at 720 on a wider one.
 */
const useStyles = themed(colors => ({
  screen: {flex: 1, backgroundColor: colors.bg},
  content: {padding: SPACE.lg},
  card: {width: '100%', maxWidth: 720, alignSelf: 'center', gap: SPACE.md, padding: SPACE.lg},
}));
