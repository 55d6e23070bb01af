/*
 * Holds the driver's form while the sheet opens and closes, and turns it into an activation on
 * submit. The outer component owns the form and refills it whenever the sheet becomes visible; the
 * inner one is mounted only while it is visible, so its error and active field start afresh.
 * Controls send partial changes upward, which are merged into the form and come back down as
 * props. On submit, the form, the chosen road and the car's position go through checkForm, and the
 * result goes to the activation handler, whose answer decides whether the sheet closes.
 */
import {useCallback, useEffect, useEffectEvent, useRef, useState} from 'react';
import {type ScrollView, StyleSheet, View} from 'react-native';
import {groupThousands} from '../../base/figures';
import {parseMinPriceVnd} from '../../base/typed-price';
import {getVnOldAddressAtlas} from '../../core/geo/address-atlas';
import {Button} from '../../ui/button';
import {Chip} from '../../ui/chip';
import {ChoiceRow} from '../../ui/choice-row';
import {hapticLight, hapticMedium} from '../../ui/haptics';
import {CheckCircleIcon, CrosshairIcon} from '../../ui/icons';
import {SwitchRow} from '../../ui/list-row';
import {Sheet} from '../../ui/sheet';
import {TextField} from '../../ui/text-field';
import {SPACE} from '../../ui/theme';
import {Txt} from '../../ui/txt';
import {useBusy} from '../../ui/use-busy';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import {WayEnds} from '../../ui/way-ends';
import {type CorridorForm, checkForm, EMPTY, enterHere, openForm, type SkipMode, toggleMode} from './corridor-form';
import {OwnPlacesCard} from './own-places-card';
import {PlaceField} from './place-field';
import type {LiveCorridorSheetProps} from './props';
import {RoadChoice} from './road-choice';
import {useRoads} from './use-roads';

/** Where the driver sets out on a road, changes what he wants along it, and leaves it. */
export function LiveCorridorSheet({visible, ...props}: LiveCorridorSheetProps) {
  // The ends that he typed, and whether he is pinning places, outlast the sheet.
  const [form, setForm] = useState(() => openForm({from: EMPTY, to: EMPTY}, null, null));
  const [isPinFormOpen, setPinFormOpen] = useState(false);
  // The value of visible at the last render, so that opening can be told from staying open.
  const [wasVisible, setWasVisible] = useState(false);
  // State is set during rendering here, so React renders again at once, before any child shows the
  // old form. The flag has to change in the same branch, or the condition would stay true and the
  // renders would never end.
  if (visible !== wasVisible) {
    setWasVisible(visible);
    // Only the ends of the old form are carried over. Width, modes, price and auto-accept are read
    // anew from the running road, else from the driven one, else from the defaults, so unsaved
    // changes to them are gone after reopening.
    if (visible) setForm(openForm(form, props.liveCorridor, props.handlers.carPosition(), props.drivenRoad));
  }
  // Stands after all hooks, whose order must not change between renders. Returning null unmounts
  // OpenSheet and with it the state that belongs to one opening.
  if (!visible) return null;
  return (
    <OpenSheet
      {...props}
      form={form}
      onChange={change => setForm(before => ({...before, ...change}))}
      isPinFormOpen={isPinFormOpen}
      onTogglePinForm={() => setPinFormOpen(!isPinFormOpen)}
    />
  );
}

/**
 * The driven road serves only to fill the form on opening, so the inner sheet does not ask for it.
 */
interface OpenSheetProps extends Omit<LiveCorridorSheetProps, 'visible' | 'drivenRoad'> {
  form: CorridorForm;
  /**
   * Takes just the fields that change. They are merged into the latest form, so two changes in one
   * event do not undo each other.
   */
  onChange: (change: Partial<CorridorForm>) => void;
  isPinFormOpen: boolean;
  onTogglePinForm: () => void;
}

/**
 * One name at a time is active, which keeps the suggestions of two fields from being open
 * together.
 */
type PlaceFieldName = 'from' | 'to' | 'pin';

function OpenSheet({
  liveCorridor,
  isLocated,
  customCorridorPlaces,
  busy,
  handlers,
  form,
  onChange,
  isPinFormOpen,
  onTogglePinForm,
}: OpenSheetProps) {
  const [error, setError] = useState<string>();
  const [activeField, setActiveField] = useState<PlaceFieldName | null>(null);
  const [roads, chooseRoad] = useRoads(form, liveCorridor?.corridor ?? null, handlers.onFetchRouteAlternatives);
  // Only the runner is used; what the buttons show as busy comes from the busy prop.
  const [, run] = useBusy<'submit'>();
  const {carPosition} = handlers;

  // The atlas is built as soon as the sheet stands, so that the first letter need not wait for it.
  useEffect(() => {
    // Place searches use the atlas synchronously, so without this the first search might have to
    // build it while the driver types. Closing the sheet within 400 ms cancels the timer.
    const timer = setTimeout(getVnOldAddressAtlas, 400);
    return () => clearTimeout(timer);
  }, []);

  const scroller = useRef<ScrollView>(null);
  const content = useRef<View>(null);
  // Measures the field against the scrolled content and not the screen, so y is a scroll offset
  // however far the driver has scrolled already. SPACE.sm stays free above the field. Without a
  // mounted field or content nothing moves.
  const reveal = useCallback((field: View | null) => {
    if (content.current)
      field?.measureLayout(content.current, (_, y) => scroller.current?.scrollTo({y: y - SPACE.sm, animated: false}));
  }, []);
  const bindField = (name: PlaceFieldName) => ({
    isActive: activeField === name,
    // Passing false clears the active field whichever it is, not just the one with this name.
    onActivate: (isActive: boolean) => setActiveField(isActive ? name : null),
    reveal,
  });

  // For a driver who sets out, GPS has only just been switched on: his start comes with the first fix.
  const enterFirstFix = useEffectEvent(() => {
    // An effect event reads the form and the active field as they are when the fix arrives,
    // without making the effect depend on them. An empty start that the driver is just editing is
    // left alone, as is one with text or a place.
    const car = carPosition();
    if (car && !form.from.place && !form.from.text && activeField !== 'from') onChange({from: enterHere(car)});
  });
  useEffect(() => {
    // Also runs on mount if the car is already located. A start that the driver empties later is
    // not filled again until isLocated changes or the sheet is reopened.
    if (isLocated) enterFirstFix();
  }, [isLocated]);

  // The message shown may be about an end, so changing either one takes it away. Changes to the
  // other wishes leave it standing.
  function changeEnd(end: Partial<Pick<CorridorForm, 'from' | 'to'>>) {
    onChange(end);
    setError(undefined);
  }

  // Without a fix the form stays as it is and only the message appears. With one, the start is
  // replaced even if a place was chosen, and an open suggestion list closes.
  function handleUseCurrentGps() {
    const car = carPosition();
    if (!car) {
      setError('Chưa có tín hiệu GPS — hãy nhập tên tỉnh/huyện/xã xuất phát hoặc bật Vị trí.');
      return;
    }
    changeEnd({from: enterHere(car)});
    setActiveField(null);
  }

  async function handleSubmit() {
    // The chosen road counts only while it is among the routes on offer, compared by identity; a
    // road kept from before may not be. With null, checkForm leaves prebuiltCorridor undefined.
    const road = roads.chosen && roads.routes.includes(roads.chosen) ? roads.chosen : null;
    // Exactly one of the two comes back set. The car's position is read at this moment, because
    // checkForm weighs places typed but not chosen by their distance from it.
    const {value: activation, error: fault} = checkForm(form, {live: liveCorridor, road, car: carPosition()});
    // On success this is undefined and so removes the message of an earlier try.
    setError(fault);
    if (!activation) {
      scroller.current?.scrollTo({y: 0}); // To the fields that it is about.
      return;
    }
    await run('submit', async () => {
      hapticMedium();
      try {
        // A false answer leaves the sheet open with the form intact and sets no message here; only
        // a thrown error gets the one below.
        if (await handlers.onActivate(activation)) handlers.onClose();
      } catch {
        setError('Không thể kích hoạt tuyến chạy lúc này. Vui lòng thử lại.');
      }
    });
  }

  return (
    <Sheet
      title="Bắt cuốc theo tuyến đang chạy"
      closeLabel="Đóng thiết lập chạy tuyến"
      onClose={handlers.onClose}
      scrolls={false}
      error={error}
      footer={
        <>
          {liveCorridor && (
            <Button
              big
              look="danger"
              label="Dừng tuyến"
              disabled={busy}
              onPress={handlers.onDeactivate}
              style={styles.stop}
            />
          )}
          <Button
            big
            haptic={false}
            look="primary"
            icon={CheckCircleIcon}
            label={liveCorridor ? 'Cập nhật tuyến' : 'Bắt đầu chạy tuyến'}
            busy={busy}
            onPress={() => void handleSubmit()}
            style={styles.start}
          />
        </>
      }
    >
      <VisibleScrollView inSheet ref={scroller}>
        <View ref={content} style={styles.form}>
          <Txt kind="note" tone="soft" style={styles.inset}>
            Tự định vị xe đang đi tới đâu trên tuyến A → E: tự nhận cuốc phía trước (C, D) và tự bỏ cuốc ở điểm đã đi
            qua (B).
          </Txt>
          <View style={styles.inset}>
            <WayEnds
              from={
                <PlaceField
                  {...bindField('from')}
                  label="Điểm xuất phát (A)"
                  placeholder="Gõ tỉnh, huyện hoặc xã cũ (vd: Hà Nội, Cầu Giấy...)"
                  action={{label: 'Vị trí GPS', icon: CrosshairIcon, onPress: handleUseCurrentGps}}
                  entry={form.from}
                  onChange={from => changeEnd({from})}
                  findNear={carPosition}
                />
              }
              to={
                <PlaceField
                  {...bindField('to')}
                  label="Điểm đến cuối (E)"
                  placeholder="Gõ tỉnh, huyện hoặc xã cũ (vd: Thanh Hóa, Vinh, Hải Phòng...)"
                  entry={form.to}
                  onChange={to => changeEnd({to})}
                  findNear={() => form.from.place ?? carPosition()}
                />
              }
            />
          </View>
          <RoadChoice {...roads} onChoose={chooseRoad} />
          <Wishes form={form} onChange={onChange} />
          <View>
            <SwitchRow
              title="Tự nhận cuốc tiện đường phía trước"
              line="Tự động trả lời “ok” khi cuốc chắc chắn nằm phía trước trên tuyến"
              accessibilityLabel="Tự nhận cuốc tiện đường"
              value={form.autoAccept}
              onValueChange={autoAccept => onChange({autoAccept})}
            />
            <OwnPlacesCard
              customCorridorPlaces={customCorridorPlaces}
              handlers={handlers}
              isFormOpen={isPinFormOpen}
              onToggleForm={onTogglePinForm}
              spotField={{...bindField('pin'), findNear: () => carPosition() ?? form.from.place}}
              onError={setError}
            />
          </View>
        </View>
      </VisibleScrollView>
    </Sheet>
  );
}

/** Which rides the driver wants along the road. */
function Wishes({form, onChange}: Pick<OpenSheetProps, 'form' | 'onChange'>) {
  const {maxCorridorWidthKm, skipPassedModes, priceText} = form;
  // The same parser as in checkForm, so the amount beside the field is the one that will be
  // activated. When it yields undefined, no amount is shown.
  const minPriceVnd = parseMinPriceVnd(priceText);
  return (
    <>
      <ChoiceRow
        small
        label="Bán kính đón dọc đường"
        options={WIDTHS}
        value={maxCorridorWidthKm}
        onChange={km => onChange({maxCorridorWidthKm: km})}
        line={
          maxCorridorWidthKm >= 5
            ? 'Dọc đường giữ đúng mức chọn · tự nới nhẹ quanh 2 đầu tuyến A & E.'
            : 'Chế độ bám sát tuyến chặt trên toàn hành trình.'
        }
        style={styles.tight}
      />
      <View style={[styles.inset, styles.part]}>
        <Txt kind="tag" tone="soft">
          Bỏ điểm đã đi qua (chọn được nhiều)
        </Txt>
        <View style={styles.modes}>
          {MODES.map(({mode, label, line}) => (
            <Chip
              key={mode}
              kind="many"
              aria-label={`${label} ${line}`}
              label={label}
              line={line}
              chosen={skipPassedModes.includes(mode)}
              onPress={() => {
                hapticLight();
                // Pressing the only chosen mode changes nothing: with just 'highway' on, switching
                // it off would leave an empty list, so toggleMode hands back the old one.
                onChange({skipPassedModes: toggleMode(skipPassedModes, mode)});
              }}
              style={styles.mode}
            />
          ))}
        </View>
      </View>
      <View style={[styles.inset, styles.part]}>
        <TextField
          label="Giá tối thiểu (tùy chọn)"
          aside={minPriceVnd === undefined ? undefined : `= ${groupThousands(minPriceVnd)} vnđ`}
          placeholder="vd: 150 (trống = mọi giá)"
          keyboardType="numeric"
          value={priceText}
          onChangeText={text => onChange({priceText: text})}
        />
        <Txt kind="note" tone="soft">
          Nhập 250 = 250.000 vnđ · Nếu không nhập sẽ lấy mọi giá
        </Txt>
      </View>
    </>
  );
}

/**
 * The keys are the widths in km that go into the form, and openForm's default of 5 is one of them.
 * Of these, only 3 brings up the hint about keeping strictly to the road.
 */
const WIDTHS = [3, 5, 10, 15].map(km => ({key: km, label: `≤ ${km} km`}));

/**
 * The 3 km in the label repeats the number in checkForm: with 'national' chosen, alone or beside
 * 'highway', maxBacktrackKm becomes 3, otherwise 0.5. Whoever changes one must change the other.
 */
const MODES: {mode: SkipMode; label: string; line: string}[] = [
  {mode: 'highway', label: 'Cao tốc', line: '(bỏ ngay)'},
  {mode: 'national', label: 'Quốc lộ', line: '(quay đầu < 3km)'},
];

const styles = StyleSheet.create({
  form: {gap: SPACE.lg, paddingBottom: SPACE.lg},
  inset: {paddingHorizontal: SPACE.lg},
  part: {gap: SPACE.sm},
  tight: {paddingVertical: 0},
  modes: {flexDirection: 'row', gap: SPACE.sm},
  mode: {flex: 1},
  stop: {flex: 1},
  start: {flex: 1.6},
});
