/*
 * Plays the sheet for driving along a road, with roads from the local server's finder and pinned
 * places held in the page's state. The sheet asks for roads, activates one and gets it back as the
 * live corridor; short waits let its loading states be seen. The address decides which step fails
 * or lacks something.
 */
import {useMemo, useState} from 'react';
import {View} from 'react-native';
import {findRoutes} from '../../peers/server/roads';
import {buildRouteCorridor} from '../../src/core/geo/build-route-corridor';
import type {CustomCorridorPlace} from '../../src/core/geo/corridor-geometry';
import type {CorridorWay} from '../../src/model/corridor/activation';
import {LiveCorridorSheet} from '../../src/screens/corridor/live-corridor-sheet';
import type {LiveCorridorSheetHandlers} from '../../src/screens/corridor/props';
import {readLiveCorridor} from '../../src/store/live-corridor';
import {Button} from '../../src/ui/button';
import {useTheme} from '../../src/ui/theme';
import {OverlayToastBanner, useOverlayToast} from '../../src/ui/toast';
import {shows} from '../scene';

/**
 * Hanoi is the road's start, the car's position and the place of all sample pins.
 */
const [hanoi, haiPhong] = [
  {lat: 21.029, lng: 105.854},
  {lat: 20.845, lng: 106.688},
];
const TO_THE_SEA: CorridorWay = {
  originName: 'Hà Nội',
  destName: 'Hải Phòng',
  origin: hanoi,
  dest: haiPhong,
  maxCorridorWidthKm: 5,
};

/**
 * Each road found becomes a corridor with the finder's length and minutes instead of computed
 * ones. The ids follow the finder's order, so `road_0` is the first it gives.
 */
const findRoads = (way: CorridorWay) =>
  findRoutes(way.origin, way.dest).map(({points, km, minutes, via}, index) =>
    buildRouteCorridor({
      ...way,
      id: `road_${index}`,
      polyline: points,
      totalKmOverride: km,
      estimatedDurationMin: minutes,
      viaSummary: via,
    }),
  );

/**
 * Varies the texts by index: 0, 3, 6 and so on get the long name, and odd ones the GPS note. Pin 3
 * therefore has both. Only the ids tell pins of the same name apart.
 */
const pin = (index: number): CustomCorridorPlace => ({
  id: `cp_${index}`,
  name: index % 3 ? `Cây xăng số ${index}` : 'Ngã ba Ông Tượng cạnh trạm thu phí cũ',
  contextName: index % 2 ? 'Ghim theo GPS' : 'Cẩm Giàng, Hải Dương',
  kind: 'custom',
  ...hanoi,
  createdAtMs: index,
});

/**
 * The sheet of the road being driven in each of its states. In the address, `show` says which: `running`, `places` for
 * 30 pinned ones, `lost` without GPS, `offline` without a road to choose, `failing`, `busy`.
 */
export function CorridorPage() {
  const {colors} = useTheme();
  const {showToast} = useOverlayToast();
  const [visible, setVisible] = useState(true);
  const [busy, setBusy] = useState(shows('busy'));
  // `running` starts on the second road found, while an activation without a ready corridor takes
  // the first.
  const [liveCorridor, setLiveCorridor] = useState(() =>
    shows('running') ? readLiveCorridor({corridor: findRoads(TO_THE_SEA)[1], minPriceVnd: 250_000}, 0) : null,
  );
  const [places, setPlaces] = useState(() => (shows('places') ? Array.from({length: 30}, (_, i) => pin(i)) : []));

  const handlers = useMemo((): LiveCorridorSheetHandlers => {
    const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms));
    return {
      onClose: () => setVisible(false),
      carPosition: () => (shows('lost') ? null : hanoi),
      async onFetchRouteAlternatives(way) {
        await wait(500);
        // Offline there is a single corridor, built from the two ends alone, without a road's
        // points.
        return shows('offline') ? [buildRouteCorridor(way)] : findRoads(way);
      },
      // The busy mark falls before the sample error is thrown, so the sheet can be used again
      // after a failure. The live corridor then stays as it was. A corridor that the sheet already
      // has is used before a new search.
      async onActivate(activation) {
        setBusy(true);
        await wait(700);
        setBusy(false);
        if (shows('failing')) throw new Error('Sample');
        const corridor = activation.prebuiltCorridor ?? findRoads(activation)[0];
        setLiveCorridor(readLiveCorridor({...activation, corridor}, 0));
        showToast('✓ Đã bật chạy tuyến');
        return true;
      },
      // Ends the drive and closes the sheet as well; the button on the page opens it again.
      onDeactivate() {
        setLiveCorridor(null);
        setVisible(false);
      },
      // The place gets its id and time here and goes to the front of the list.
      onAddCustomCorridorPlace: place =>
        setPlaces(before => [{...place, id: `cp_${Date.now()}`, createdAtMs: Date.now()}, ...before]),
      onDeleteCustomCorridorPlace: placeId => setPlaces(before => before.filter(({id}) => id !== placeId)),
    };
  }, [showToast]);

  return (
    <View style={{flex: 1, justifyContent: 'center', padding: 16, backgroundColor: colors.bg}}>
      <Button look="primary" label="Mở bảng tuyến" onPress={() => setVisible(true)} />
      <LiveCorridorSheet
        visible={visible}
        liveCorridor={liveCorridor}
        drivenRoad={null}
        isLocated={!shows('lost')}
        customCorridorPlaces={places}
        busy={busy}
        handlers={handlers}
      />
      <OverlayToastBanner />
    </View>
  );
}
