/*
 * Shows the switch between waiting and accepted rides, with up to two icon buttons to its right.
 * The chosen tab lives in the parent: a tap goes out through the callback and comes back as a
 * prop. The quick auto-accept button has two faces for one handler, and the button for the full
 * screen appears only when a callback for it is given.
 */
import {View} from 'react-native';
import {IconButton} from '../../ui/button';
import {hapticLight, withHaptic} from '../../ui/haptics';
import {BoltIcon, ExpandIcon} from '../../ui/icons';
import {SegmentedControl} from '../../ui/segmented-control';
import {SPACE, themed} from '../../ui/theme';
import type {Feed, FeedTab} from './feed-cards';
import type {RidesProps} from './props';

interface FeedTabsProps
  extends Pick<Feed, 'pendingCount' | 'acceptedCount'>,
    Pick<RidesProps, 'activeAutoAcceptCount' | 'canRestoreAutoAccept' | 'handlers'> {
  feedTab: FeedTab;
  onChooseTab: (tab: FeedTab) => void;
  /** Absent when the rides have the whole screen already. */
  onExpand: (() => void) | undefined;
}

/** The rides that wait for the driver, and those that he has accepted; beside them the way to accept by hand. */
export function FeedTabs({feedTab, pendingCount, acceptedCount, onChooseTab, onExpand, ...props}: FeedTabsProps) {
  // These decide the bolt button. With 2 active it is accented and shows 2; with 0 active but
  // something to restore it is quiet and offers to switch back on; with neither it is not drawn.
  const {activeAutoAcceptCount, canRestoreAutoAccept, handlers} = props;
  const styles = useStyles();
  // A count of 0 becomes null through the || in the badges, so an empty tab gets no badge instead
  // of a zero.
  return (
    <View style={styles.line}>
      <SegmentedControl
        value={feedTab}
        onChange={tab => {
          // The other two buttons get their haptic from withHaptic; here it is given by hand, as
          // the callback also has to pass on the tab.
          hapticLight();
          onChooseTab(tab);
        }}
        options={[
          {key: 'PENDING', label: 'Đang chờ', badge: pendingCount || null},
          {key: 'ACCEPTED', label: 'Đã nhận', badge: acceptedCount || null},
        ]}
        style={styles.tabs}
      />
      {(activeAutoAcceptCount > 0 || canRestoreAutoAccept) && (
        <IconButton
          icon={BoltIcon}
          {...(activeAutoAcceptCount > 0
            ? {label: 'Tắt tự nhận nhanh', tone: 'accent', count: `${activeAutoAcceptCount}`}
            : {label: 'Bật lại tự nhận nhanh', tone: 'quiet'})}
          onPress={withHaptic(handlers.onToggleQuickAutoAccept)}
          style={styles.quick}
        />
      )}
      {onExpand && (
        <IconButton
          icon={ExpandIcon}
          tone="quiet"
          label="Xem toàn màn hình"
          onPress={withHaptic(onExpand)}
          style={styles.expand}
        />
      )}
    </View>
  );
}

const useStyles = themed(() => ({
  line: {flexDirection: 'row', alignItems: 'center', gap: SPACE.xs},
  tabs: {flex: 1},
  // Narrow, or a small phone would cut the words of the tabs.
  quick: {minWidth: 44, paddingHorizontal: 4, backgroundColor: 'transparent'},
  expand: {backgroundColor: 'transparent'},
}));
