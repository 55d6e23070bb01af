/*
 * Loads settings that are out of range, fractional or of the wrong type. The expected object is
 * the defaults with the differences on top, so fields that a case does not list there must come
 * out as their defaults.
 */
import {expect, test} from 'vitest';
import {readAudioSettings, readUiSettings} from './display-settings';

// A price of -0.4 rounds to 0 and is kept, while -1000 gives way to the default.
test.each([
  [{textScale: 2, urgentPriceVnd: -1000, pauseUntilMs: 0}, {textScale: 1.45}],
  [
    {textScale: 0.5, urgentPriceVnd: -0.4, pauseUntilMs: 1.5},
    {textScale: 0.85, urgentPriceVnd: 0, pauseUntilMs: 2},
  ],
  [
    {textScale: 1.234, urgentPriceVnd: 1234.5, cardExpireMinutes: 20},
    {textScale: 1.23, urgentPriceVnd: 1235},
  ],
  [
    {replyWithMention: 0, powerSaverMode: 1, driverMentionAliases: [' ba ', 5]},
    {powerSaverMode: true, driverMentionAliases: [' ba ']},
  ],
  [{defaultReplyText: ` ${'ạ'.repeat(200)}`, defaultReplyTemplateId: ' '}, {defaultReplyText: 'ạ'.repeat(120)}],
])('the display settings %j load with %j', (stored, read) => {
  expect(readUiSettings(stored)).toEqual({...readUiSettings({}), ...read});
});

// The 0 stays a 0 and does not become false; null counts as not set, and the text '1' is not the
// number 1.
test('a switch of the sounds is taken at its word, a voice is not', () => {
  const stored = {ttsEnabled: 0, vibrateEnabled: null, ttsRate: 9, kokoroVoiceId: '1', chimeMode: 'loud'};
  expect(readAudioSettings(stored)).toEqual({...readAudioSettings({}), ttsEnabled: 0, ttsRate: 9});
});
