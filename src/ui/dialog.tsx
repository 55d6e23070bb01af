/*
 * Asks questions in modal dialogs, one at a time, and gives each caller a promise of the chosen
 * button. createDialogs keeps a queue in a store: ask appends an entry, and that entry's answer
 * takes it out and settles the promise. DialogProvider draws just the first entry, so answering
 * one brings up the next. Components reach ask through useAsk; code outside React calls it on an
 * instance, which must be handed to DialogProvider for its questions to appear.
 */
import {createContext, type ReactNode, useContext, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useStore} from 'zustand';
import {createStore} from 'zustand/vanilla';
import {Button, type ButtonLook} from './button';
import {hasStood} from './has-stood';
import {useSafeInsets} from './insets';
import {OverlayModal} from './overlay-modal';
import {Pressable} from './pressable';
import {RADIUS, SPACE, themed} from './theme';
import {OverlayToastBanner} from './toast';
import {Txt} from './txt';
import {VisibleScrollView} from './visible-scroll-view';

/**
 * Button labels also serve as React keys, so they must differ within one question.
 */
export interface Question {
  title: string;
  message?: string;
  /** The first one cancels, the last one stands out. */
  buttons: {label: string; look?: ButtonLook}[];
  /** Whether a tap beside it or the back button dismisses it. */
  dismissable?: boolean;
}

/** The index of the chosen button, or null for a question that was dismissed. */
export type Ask = (question: Question) => Promise<number | null>;

interface Asked extends Question {
  id: number;
  answer: (button: number | null) => void;
}

export type Dialogs = ReturnType<typeof createDialogs>;

/** The app's questions, made outside React. Each waits until those before it are answered. */
export function createDialogs() {
  const state = createStore<{asked: Asked[]}>(() => ({asked: []}));
  let lastId = 0;
  const ask: Ask = question =>
    new Promise(resolve => {
      const id = ++lastId;
      const answer = (button: number | null) => {
        // Removal goes by id, so answering twice cannot take out the question that follows. It
        // comes before resolve, so the caller goes on with its question already gone.
        state.setState(({asked}) => ({asked: asked.filter(other => other.id !== id)}));
        resolve(button);
      };
      state.setState(({asked}) => ({asked: [...asked, {...question, id, answer}]}));
    });
  return {ask, state};
}

/**
 * Without a provider each question counts as dismissed at once, and no caller is left waiting.
 */
const AskContext = createContext<Ask>(async () => null);

export const useAsk = () => useContext(AskContext);

/** Shows the questions of the given service, or of one of its own. */
export function DialogProvider({dialogs, children}: {dialogs?: Dialogs; children: ReactNode}) {
  const [own] = useState(createDialogs);
  const {ask, state} = dialogs ?? own;
  // The first entry stays the same object while others join the queue, so new questions do not
  // redraw the one on screen.
  const question = useStore(state, ({asked}) => asked[0]);
  return (
    <AskContext value={ask}>
      {children}
      {question && <Dialog key={question.id} {...question} />}
    </AskContext>
  );
}

function Dialog({title, message, buttons, dismissable = true, answer}: Asked) {
  const styles = useStyles();
  const {top, bottom, left, right} = useSafeInsets();
  // Taken once per mount. The provider keys the dialog by question id, so the next question mounts
  // afresh and its half second starts anew.
  const [shownAtMs] = useState(Date.now); // It may also come unasked, while the driver presses something else.
  // Closing through the modal comes here without a rest, while a tap on the backdrop first has to
  // pass hasStood.
  const dismiss = () => dismissable && answer(null);
  // "Không" and "Có" stand side by side; a third button or a label of 13 characters stacks them
  // all.
  const inLine = buttons.length < 3 && buttons.every(({label}) => label.length <= 12);
  return (
    <OverlayModal title={title} onClose={dismiss}>
      <View
        style={[
          styles.backdrop,
          {paddingTop: top + 12, paddingBottom: bottom + 12, paddingLeft: left + 20, paddingRight: right + 20},
        ]}
      >
        <Pressable
          aria-hidden
          tabIndex={-1}
          onPress={() => hasStood(shownAtMs) && dismiss()}
          style={StyleSheet.absoluteFill}
        />
        <View style={styles.above}>
          <OverlayToastBanner insideModal />
        </View>
        <View style={styles.card}>
          <Txt kind="title" role="heading">
            {title}
          </Txt>
          {message && (
            <VisibleScrollView inSheet>
              <Txt tone="soft">{message}</Txt>
            </VisibleScrollView>
          )}
          <View style={[styles.buttons, inLine && styles.inLine]}>
            {buttons.map(({label, look}, index) => (
              <Button
                key={label}
                label={label}
                look={look ?? (index === buttons.length - 1 ? 'primary' : 'neutral')}
                onPress={() => (index === 0 || hasStood(shownAtMs)) && answer(index)}
                style={[styles.button, inLine && styles.share]}
              />
            ))}
          </View>
        </View>
        <View style={styles.below} />
      </View>
    </OverlayModal>
  );
}

/**
 * The parts above and below the card grow equally from zero, which keeps it in the middle. Their
 * pointerEvents let taps beside the banner through to the backdrop.
 */
const useStyles = themed(colors => ({
  backdrop: {flex: 1, alignItems: 'center', backgroundColor: colors.overlayBackdrop},
  above: {flexGrow: 1, flexBasis: 0, width: '100%', maxWidth: 420, pointerEvents: 'box-none'},
  below: {flexGrow: 1, flexBasis: 0, pointerEvents: 'none'},
  card: {
    width: '100%',
    maxWidth: 420,
    flexShrink: 1,
    gap: SPACE.md,
    padding: SPACE.xl,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: RADIUS.xl,
    backgroundColor: colors.surface,
  },
  buttons: {gap: SPACE.md, marginTop: SPACE.sm},
  inLine: {flexDirection: 'row'},
  button: {minHeight: 56},
  share: {flex: 1},
}));
