/*
 * Plays each way a driver and his phone can answer the microphone request, and checks both the
 * result and the questions shown on the way.
 */
import {expect, test} from 'vitest';
import {createTestMemory, createTestPhone} from '../testing/test-phone';
import {ensureMicrophonePermission} from './permission';

const ASKED = 'Cần quyền Micro';

test.each([
  ['has allowed it already', {isHeld: true}, {granted: true}, []],
  ['allows it', {}, {granted: true}, [ASKED]],
  ['does not want to be asked', {button: 0}, {granted: false}, [ASKED]],
  ['refuses', {answer: 'denied'}, {granted: false}, [ASKED]],
  [
    'has refused for good',
    {answer: 'never'},
    {granted: false, permanentlyDenied: true},
    [ASKED, 'Quyền Micro đang bị tắt'],
  ],
] as const)(
  'the microphone of a driver who %s',
  async (_, {isHeld, button = 1, answer = 'granted'}: Driver, result, questions) => {
    const phone = createTestPhone(createTestMemory(), () => null);
    if (isHeld) phone.granted.add('android.permission.RECORD_AUDIO');
    // Button 1 is the second one, which goes on; 0 stops before the phone itself is asked.
    phone.answerQuestion = () => button;
    phone.answerRequest = answer;
    expect(await ensureMicrophonePermission(phone.outside, 'voice_message')).toEqual(result);
    // The way to the settings is offered without being waited for, yet its question is already
    // listed: it is asked before the result is returned.
    expect(phone.questions.map(({title}) => title)).toEqual(questions);
  },
);

interface Driver {
  isHeld?: true;
  button?: number;
  answer?: 'granted' | 'denied' | 'never';
}
