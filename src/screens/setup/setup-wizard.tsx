/*
 * Runs the setup as a modal sheet: a step number picks the page, the progress bar, the label and
 * the buttons. The choice of seats is kept here as a draft, outlives the change of pages, and is
 * written on each step forward and again at the end. Skipping, the countdown of the last page and
 * its button all end in the same finishing function, which saves before it reports completion.
 * Going back from the first step leaves without saving the draft.
 */
import {useState} from 'react';
import {useWindowDimensions, View} from 'react-native';
import {Button} from '../../ui/button';
import {hapticLight, hapticMedium, hapticSuccess} from '../../ui/haptics';
import {useSafeInsets} from '../../ui/insets';
import {OverlayModal} from '../../ui/overlay-modal';
import {RADIUS, SPACE, themed} from '../../ui/theme';
import {OverlayToastBanner} from '../../ui/toast';
import {Txt} from '../../ui/txt';
import {VisibleScrollView} from '../../ui/visible-scroll-view';
import type {SetupProps} from './props';
import {BatteryStep, DoneStep, NotificationStep, VehicleStep} from './setup-steps';

/** Leads a new driver through three steps to his rides. It stands over the whole app, and each time begins anew. */
export function OnboardingWizardModal(props: SetupProps) {
  const {handlers} = props;
  const styles = useStyles();
  const {top, bottom, left, right} = useSafeInsets();
  const {width, height} = useWindowDimensions();
  // Takes the stored value once, when the wizard is mounted; a later change of the prop does not
  // overwrite what the driver has picked.
  const [seats, setSeats] = useState(props.vehicleSeats);
  // Runs from 1 to 3 for the steps, and 4 stands for the closing page.
  const [step, setStep] = useState(1);
  const isDone = step > STEPS;
  /** The solid button is then the one that gives it: without, no ride may reach the driver. */
  const lacksPermission = (step === 2 && !props.batteryIgnored) || (step === 3 && !props.postNotificationsGranted);

  function goOn() {
    // On the last step the button gets its own haptic switched off, so that this one stands alone.
    if (step === STEPS) hapticSuccess();
    handlers.onSaveVehicleProfile(seats);
    setStep(step + 1);
  }

  // Saves here too, because skipping on the first step has not passed through a step forward, and
  // the seats picked there would be lost.
  function finish() {
    handlers.onSaveVehicleProfile(seats);
    handlers.onComplete();
  }

  function openRides() {
    hapticMedium();
    finish();
  }

  // On the closing page back counts as completion and does not return to the third step. From the
  // steps before, it goes down by one, and from the first it leaves the wizard.
  function goBack() {
    if (isDone) return openRides();
    hapticLight();
    if (step > 1) setStep(step - 1);
    else handlers.onLeave();
  }

  // At least 12, or 8 beyond the inset: an inset of 0 gives 12, one of 34 gives 42.
  const margin = (inset: number) => Math.max(12, inset + 8);
  return (
    <OverlayModal title="Thiết lập nhanh Pelmor" onClose={goBack}>
      <View
        style={[
          styles.backdrop,
          {
            paddingTop: margin(top),
            paddingBottom: margin(bottom),
            paddingLeft: margin(left),
            paddingRight: margin(right),
          },
        ]}
      >
        {/* Each step has buttons of its own, so that a double tap skips none. */}
        <View key={step} style={[styles.sheet, {maxWidth: width > height ? 500 : 420}]}>
          <View style={styles.head}>
            <View style={styles.grows}>
              <OverlayToastBanner insideModal>
                <Txt kind="tag" tone="soft">
                  {isDone ? 'Hoàn tất thiết lập' : `Bước ${step} / ${STEPS}`}
                </Txt>
              </OverlayToastBanner>
            </View>
            {!isDone && <Button look="plain" label="Bỏ qua" onPress={finish} />}
          </View>
          <View style={styles.track}>
            <View style={[styles.progress, {width: `${Math.round((Math.min(step, STEPS) / STEPS) * 100)}%`}]} />
          </View>
          <VisibleScrollView inSheet bounces={false} contentContainerStyle={styles.body}>
            {step === 1 && <VehicleStep {...props} seats={seats} onChangeSeats={setSeats} />}
            {step === 2 && <BatteryStep {...props} />}
            {step === 3 && <NotificationStep {...props} />}
            {isDone && <DoneStep onEnd={finish} />}
          </VisibleScrollView>
          <View style={styles.footer}>
            {step > 1 && !isDone && (
              <Button big label="Quay lại" onPress={() => setStep(step - 1)} style={styles.back} />
            )}
            {isDone ? (
              <Button
                big
                look="primary"
                haptic={false}
                label="Vào Canh cuốc ngay"
                onPress={openRides}
                style={styles.grows}
              />
            ) : (
              <Button
                big
                look={lacksPermission ? 'neutral' : 'primary'}
                haptic={step < STEPS}
                label={step < STEPS ? 'Tiếp tục' : 'Hoàn tất'}
                onPress={goOn}
                style={styles.grows}
              />
            )}
          </View>
        </View>
      </View>
    </OverlayModal>
  );
}

/**
 * The bar shows 33%, 67% and 100%; the closing page, number 4, is capped to 3 and stays at 100%.
 * The pages and the permission check name their step numbers directly, so another step means
 * changes there as well.
 */
const STEPS = 3;

/**
 * The sheet may shrink, so that on a low screen the body scrolls while head and footer stay in
 * view. The head is lifted above what follows it, or the track and body would cover anything that
 * hangs out of it.
 */
const useStyles = themed((colors, isLight) => ({
  // At the bottom, so that the buttons stay where they are from step to step.
  backdrop: {flex: 1, justifyContent: 'flex-end', alignItems: 'center', backgroundColor: colors.overlayBackdrop},
  sheet: {
    width: '100%',
    flexShrink: 1,
    borderWidth: isLight ? 0 : 1,
    borderColor: colors.borderStrong,
    borderRadius: RADIUS.xl,
    backgroundColor: colors.surface,
  },
  head: {
    zIndex: 1,
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: SPACE.sm,
    paddingLeft: SPACE.lg,
    paddingRight: SPACE.md,
  },
  grows: {flex: 1},
  track: {height: 4, marginHorizontal: SPACE.lg, borderRadius: 2, backgroundColor: colors.surfaceMuted},
  progress: {height: 4, borderRadius: 2, backgroundColor: colors.gold},
  body: {gap: SPACE.md, padding: SPACE.lg},
  footer: {flexDirection: 'row', gap: SPACE.md, padding: SPACE.lg, paddingTop: SPACE.md},
  back: {paddingHorizontal: SPACE.lg},
}));
