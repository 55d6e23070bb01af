/*
 * Shows the driver's rides in one of two layouts: on a wide landscape screen the list stands
 * beside a panel with one selected ride, otherwise the list fills the screen and a ride opens in a
 * sheet. The cards are filtered by tab, pins, status and age, and the result feeds the tabs, the
 * list and the panel alike. One set of actions serves list, strip, panel and sheet. They share an
 * accept guard, which is told after each render which rides are offered, and again when something
 * moves the buttons. A dismissed ride becomes an undo offer, which also holds back the automatic
 * change of tab.
 */
import {useCallback, useEffect, useMemo, useRef, useState} from 'react';
import {View} from 'react-native';
import type {RideCard} from '../../ride/ride-card';
import {Button} from '../../ui/button';
import {useAsk} from '../../ui/dialog';
import {hapticSuccess} from '../../ui/haptics';
import {CollapseIcon} from '../../ui/icons';
import {useIsLandscapeWide} from '../../ui/layout';
import {OfflineNotice} from '../../ui/offline-notice';
import {useOneModal} from '../../ui/one-modal';
import {PhotoViewer} from '../../ui/photo-viewer';
import {getCardElevation, RADIUS, SPACE, themed} from '../../ui/theme';
import {useOverlayToast} from '../../ui/toast';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {createAcceptGuard} from './accept-guard';
import {ScreenClock} from './age';
import {CorridorBar, DrivenRoadBar} from './corridor-bar';
import {type FeedTab, filterFeedCards} from './feed-cards';
import {FeedEmpty} from './feed-empty';
import {FeedList} from './feed-list';
import {FeedTabs} from './feed-tabs';
import {HiddenRides} from './hidden-rides';
import {usePanelRide} from './panel-ride';
import {PickupStrip, usePickup} from './pickup-strip';
import {PriorityRibbon} from './priority-ribbon';
import type {RidesProps} from './props';
import {createRideActions} from './ride-actions';
import {isFolded} from './ride-facts';
import {RidePanel, WatchFigures} from './ride-panel';
import {RideSheet} from './ride-sheet';
import {StatusHeader} from './status-header';
import {UndoBar, useUndoOffer} from './undo-bar';

/** For so long a ride that has come into the panel by itself takes no press. */
const PUSHED_OUT_MS = 1500;

/** What the driver looks at all day: the rides that fit him, and the customers he is on his way to. */
export function CanhMeScreen(props: RidesProps) {
  const {cards, cardStatuses, pinnedCardIds, cardExpireMinutes, nowTickMs, focusFullscreen, handlers} = props;
  const styles = useStyles();
  const isWide = useIsLandscapeWide();
  const [feedTab, setFeedTab] = useState<FeedTab>('PENDING');
  // The tick is among the dependencies because the filter depends on the time: a card can drop out
  // although neither the cards nor their statuses have changed.
  const feed = useMemo(
    () => filterFeedCards({cards, cardStatuses, pinnedCardIds, cardExpireMinutes, feedTab, nowMs: nowTickMs}),
    [cards, cardStatuses, pinnedCardIds, cardExpireMinutes, feedTab, nowTickMs],
  );
  const {visibleCards, acceptedCount, expiredHiddenCount} = feed;

  // Only the id is kept, so the sheet shows the card as it stands in the newest cards and not a
  // copy from when it was opened.
  const [detailCardId, setDetailCardId] = useState<string | null>(null);
  // The hook runs in both layouts, as hooks must, but its ride counts only on a wide screen. On a
  // narrow one selected is undefined, and the code below takes that to mean there is no panel.
  const inPanel = usePanelRide(visibleCards);
  const selected = isWide ? inPanel.ride : undefined;
  const [zoomPhotoUri, setZoomPhotoUri] = useState<string | null>(null);
  // Holds the chosen trip by card id. A card without an entry is read as trip 0, so panel and
  // sheet show the same choice and nothing has to be filled in when a card arrives.
  const [selectedMatchIndexByCard, setSelectedMatchIndexByCard] = useState<ReadonlyMap<string, number>>(new Map());
  // The map is copied before it is changed, since React takes the same map object for no change
  // and would not render.
  const chooseTrip = ({id}: RideCard, trip: number) =>
    setSelectedMatchIndexByCard(new Map(selectedMatchIndexByCard).set(id, trip));
  // Looked up in all the cards and not in the visible ones, so an open sheet survives when its
  // ride leaves the current tab, for instance by being accepted. If the card is gone altogether
  // this is undefined and no sheet is drawn.
  const open = cards.find(({id}) => id === detailCardId);
  // The photo comes before the ride because it is opened from the sheet: detailCardId stays set
  // meanwhile, so closing the photo asks for the sheet again.
  const layer = useOneModal(zoomPhotoUri !== null ? 'photo' : open ? 'ride' : null);

  const [pendingUndoDismiss, offerUndo] = useUndoOffer();
  // Remembers whether there was an accepted ride when last looked at, so that the step from some
  // to none can be told from having had none all along.
  const [hadAccepted, setHadAccepted] = useState(acceptedCount > 0);
  // Set during render, so React renders again before the wrong tab is painted; the condition must
  // then be false or it would loop. When the count goes from 1 to 0, hadAccepted turns false and
  // the tab becomes PENDING; from 0 to 1 only the memory changes. While an undo is on offer
  // nothing is decided, as the last accepted ride may still come back.
  if (!pendingUndoDismiss && hadAccepted !== acceptedCount > 0) {
    setHadAccepted(!hadAccepted);
    if (hadAccepted) setFeedTab('PENDING'); // After the last customer new offers are to be seen.
  }
  const ask = useAsk();
  // The function itself is passed, so React calls it once and the same guard lives as long as the
  // screen. A new one on a later render would know nothing of what was placed before.
  const [guard] = useState(createAcceptGuard);
  const {showToast} = useOverlayToast();
  const actions = useMemo(
    () => createRideActions({handlers, ask, showToast, guard, offerUndo}),
    [handlers, ask, showToast, guard, offerUndo],
  );
  // In the wide layout the pickup strip still opens the sheet, so both can be there at once; then
  // the sheet's ride counts.
  const single = open ?? selected; // The sheet and the panel offer one ride, the list all that it shows.
  // The ride that the panel showed after the previous render. It starts with the first one, so
  // that one is not taken for a newcomer.
  const before = useRef(selected?.id);
  // Has no dependency list on purpose: it runs after every render, so the guard hears of each
  // change in what is offered, whatever caused it.
  useEffect(() => {
    const isLow = (card: RideCard) => isFolded(card, cardStatuses.get(card.id));
    // The ids keep the order of the list. A folded card gets another id than the same card
    // unfolded, so folding counts as a change of what stands there.
    const ids = single ? [single.id] : visibleCards.map(card => (isLow(card) ? `${card.id} folded` : card.id));
    // Suppose the panel showed A and now shows B. If the driver chose B, or A has left the list,
    // the default applies. Only if B came by itself while A is still listed does the longer wait
    // hold.
    const isOther = selected && selected.id !== before.current && !inPanel.isChosen;
    // The driver may be reaching for the one that stood there until now.
    const hasPushedOut = isOther && visibleCards.some(({id}) => id === before.current);
    guard.place(ids, hasPushedOut ? PUSHED_OUT_MS : undefined);
    // Must come last, since the comparison above needs the ride of the previous render.
    before.current = selected?.id;
  });
  useEffect(() => {
    // What lay below the offer to take it back comes under the thumb. Beside the list nothing did.
    if (!pendingUndoDismiss && !isWide) guard.unsettle();
  }, [pendingUndoDismiss, isWide, guard]);
  // Opens with an id and closes with null. It keeps its identity as long as the guard does, so the
  // list and the strip are not handed a new function on each render.
  const openDetail = useCallback(
    (cardId: string | null) => {
      guard.unsettle(); // The sheet's button comes under the thumb, and afterwards those below the sheet.
      setDetailCardId(cardId);
    },
    [guard],
  );
  useAcceptedVibration(cardStatuses);

  const pickup = usePickup(props.activeAcceptedRides);
  // Built once and put into whichever layout is drawn: at the top of the panel, or between the
  // notices and the tabs.
  const strip = pickup.ride && <PickupStrip ride={pickup.ride} pickup={pickup} actions={actions} onOpen={openDetail} />;
  const hasQuickSwitch = props.activeAutoAcceptCount > 0 || props.canRestoreAutoAccept;
  // With no cards the tabs stay only if there is auto-accept to switch. On a narrow screen in full
  // screen they go as well, except on the ACCEPTED tab, which would otherwise leave no tabs to get
  // back by.
  const tabs = (cards.length > 0 || hasQuickSwitch) && (isWide || !focusFullscreen || feedTab === 'ACCEPTED') && (
    <FeedTabs
      {...props}
      {...feed}
      feedTab={feedTab}
      onChooseTab={setFeedTab}
      onExpand={focusFullscreen ? undefined : handlers.onToggleFocusFullscreen}
    />
  );
  // Full screen takes away the two road bars, while the offline notice and the server's notices
  // stay. The ribbon is always mounted and receives the full-screen flag with the other props.
  const notices = (
    <>
      {!props.isDeviceOnline && <OfflineNotice />}
      {props.serverNotices}
      {props.liveCorridor && !focusFullscreen && <CorridorBar {...props} liveCorridor={props.liveCorridor} />}
      {props.drivenRoad && !focusFullscreen && <DrivenRoadBar road={props.drivenRoad} handlers={handlers} />}
      <PriorityRibbon {...props} />
    </>
  );
  // What floats belongs to the list: beside it stands the button that accepts.
  const list = (
    <>
      <FeedList
        {...props}
        key={feedTab}
        cards={visibleCards}
        selectedMatchIndexByCard={selectedMatchIndexByCard}
        isWide={isWide}
        selectedId={selected?.id}
        swipes={feedTab === 'PENDING'}
        isCovered={focusFullscreen || pendingUndoDismiss !== null}
        empty={
          <FeedEmpty {...props} {...feed} feedTab={feedTab} hasCards={cards.length > 0} onChooseTab={setFeedTab} />
        }
        footer={
          feedTab === 'PENDING' && expiredHiddenCount > 0 ? (
            <HiddenRides
              count={expiredHiddenCount}
              minutes={cardExpireMinutes}
              onOpenHistory={handlers.onOpenHistory}
            />
          ) : null
        }
        actions={actions}
        onOpen={isWide ? inPanel.choose : openDetail}
      />
      {focusFullscreen && (
        <Button
          icon={CollapseIcon}
          label="Thoát toàn màn hình"
          onPress={handlers.onToggleFocusFullscreen}
          style={[styles.leave, pendingUndoDismiss && styles.raised]}
        />
      )}
      {pendingUndoDismiss && (
        <UndoBar
          undoLastDismiss={() => {
            // Clearing the offer also stops its timer, through the cleanup in useUndoOffer. The
            // ride is then chosen just as a tap in the wide list would choose it, and handed back
            // to the owner of the cards. The card comes from this render, so clearing the state
            // first does not lose it.
            offerUndo(null);
            inPanel.choose(pendingUndoDismiss.id);
            handlers.onRestoreCard(pendingUndoDismiss);
          }}
        />
      )}
    </>
  );

  // Whatever changes height above a button must unsettle the guard: in the wide layout that is the
  // panel's content, in the narrow one the head over the list. Sheet and photo come after both
  // layouts, so they work in either.
  return (
    <ScreenClock value={nowTickMs}>
      <View style={styles.screen}>
        <StatusHeader {...props} />
        {isWide ? (
          <View style={styles.columns}>
            <View style={styles.feed}>
              <View style={[styles.head, styles.besideBar]}>
                {notices}
                {tabs}
              </View>
              {list}
            </View>
            <VisibleScrollView
              onContentSizeChange={guard.unsettle}
              containerStyle={styles.panel}
              contentContainerStyle={styles.panelContent}
            >
              {strip}
              {selected && (
                <RidePanel
                  stored={selected}
                  selectedIdx={selectedMatchIndexByCard.get(selected.id) ?? 0}
                  status={cardStatuses.get(selected.id) ?? 'PENDING'}
                  playingVoiceId={props.playingVoiceId}
                  actions={actions}
                  onChooseTrip={chooseTrip}
                />
              )}
              <WatchFigures {...props} acceptedCount={acceptedCount} />
            </VisibleScrollView>
          </View>
        ) : (
          <>
            <View onLayout={guard.unsettle} style={[styles.head, styles.above]}>
              {notices}
              {strip}
              {tabs}
            </View>
            {list}
          </>
        )}
        {layer === 'ride' && open && (
          <RideSheet
            key={open.id}
            stored={open}
            selectedIdx={selectedMatchIndexByCard.get(open.id) ?? 0}
            status={cardStatuses.get(open.id) ?? 'PENDING'}
            textScale={props.textScale}
            playingVoiceId={props.playingVoiceId}
            actions={actions}
            onChooseTrip={chooseTrip}
            openPhotoViewer={setZoomPhotoUri}
            onClose={() => openDetail(null)}
          />
        )}
        {layer === 'photo' && zoomPhotoUri !== null && (
          <PhotoViewer
            title="Ảnh cuốc xe"
            photos={[{url: zoomPhotoUri}]}
            onClose={() => setZoomPhotoUri(null)}
            closeLabel="Đóng ảnh phóng to"
          />
        )}
      </View>
    </ScreenClock>
  );
}

/** Also of a ride that the app accepted by itself. */
function useAcceptedVibration(cardStatuses: RidesProps['cardStatuses']) {
  // Starts with the statuses at mount, so rides accepted earlier do not vibrate when the screen
  // opens.
  const before = useRef(cardStatuses);
  useEffect(() => {
    // A ride missing from the earlier map counts as not accepted, so one that arrives already
    // accepted is noticed too. Two new ones in the same update give one vibration. This relies on
    // a new map for each change: one altered in place would neither run the effect nor differ from
    // the remembered one.
    const isNew = [...cardStatuses].some(
      ([id, status]) => status === 'ACCEPTED' && before.current.get(id) !== 'ACCEPTED',
    );
    if (isNew) hapticSuccess();
    before.current = cardStatuses;
  }, [cardStatuses]);
}

/**
 * The undo bar stands 14 from the bottom and is at least 54 high, so it reaches up to 68; raised
 * puts the full-screen button at 76, which leaves a gap of 8. It must follow leave in the style
 * array to override its bottom.
 */
const useStyles = themed((colors, isLight) => ({
  screen: {flex: 1, backgroundColor: colors.bg},
  head: {gap: SPACE.sm},
  above: {marginTop: SPACE.sm, marginHorizontal: SPACE.md},
  columns: {flex: 1, flexDirection: 'row', gap: 2, paddingTop: SPACE.sm, paddingLeft: SPACE.md},
  feed: {flex: 1.15},
  panel: {flex: 0.85},
  // The scrollbars have their room between and beside the columns.
  besideBar: {marginRight: SPACE.md},
  panelContent: {gap: SPACE.xs, paddingRight: SPACE.md, paddingBottom: SPACE.md},
  leave: {
    position: 'absolute',
    right: 14,
    bottom: 16,
    borderColor: colors.goldBorder,
    borderRadius: RADIUS.pill,
    ...getCardElevation(isLight),
    shadowOpacity: isLight ? 0.12 : 0.32,
  },
  raised: {bottom: 76},
}));
