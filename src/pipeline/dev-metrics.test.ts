import {expect, test} from 'vitest';
import {DevMetricsRecorder} from './dev-metrics';

test('the start counts once, replies by nearest rank', () => {
  const metrics = new DevMetricsRecorder(1000);
  expect(metrics.snapshot()).toMatchObject({coldStartMs: null, b1bCount: 0, b1bP50Ms: null, b1bP95Ms: null});

  expect([metrics.markFirstInteractive(1800), metrics.markFirstInteractive(5000)]).toEqual([800, 800]);
  for (const ms of [400, 100, 300, 200]) metrics.recordB1b('m', 'zalo-web', 1000, 1000 + ms);
  metrics.recordB2Evaluation(true);
  metrics.recordB2Evaluation(false);
  expect(metrics.snapshot()).toEqual({
    coldStartMs: 800,
    b1bCount: 4,
    b1bP50Ms: 200,
    b1bP95Ms: 400,
    b2MatchedCount: 1,
    b2EvaluatedCount: 2,
  });
});

test('only the newest replies are kept, none below 0', () => {
  const metrics = new DevMetricsRecorder();
  metrics.recordB1b('slow', 'zalo-web', 0, 9000);
  for (let i = 0; i < DevMetricsRecorder.MAX_SAMPLES; i++) metrics.recordB1b('m', 'zalo-web', 1000, 900);
  expect(metrics.snapshot()).toMatchObject({b1bCount: 500, b1bP95Ms: 0});
});
