import {onTestFinished, vi} from 'vitest';
import {buildVisualRouteFilter} from '../../core/filters/build-visual-route-filter';
import type {RouteFilter} from '../../core/filters/route-filter';
import {type AppState, readAppState} from '../../store/app-state';
import {storageKeys} from '../../store/key-value';
import {createApp, startApp} from '../compose';
import {createTestMessenger} from './test-messenger';
import {createTestMemory, createTestPhone, type TestMemory} from './test-phone';

export const noiBaiToCauGiay = buildVisualRouteFilter({id: 'airport', originId: 'noi_bai', destId: 'cau_giay'});

interface TestAppOptions {
  filters?: RouteFilter[];
  /** Ids or names of groups. */
  watched?: string[];
  /** Before the app accepts a ride by itself. */
  delayMs?: AppState['uiSettings']['autoAcceptDelayMs'];
  /** Whatever else is stored. */
  saved?: Partial<AppState>;
  /** Of an app that ran before: this one starts where it ended. */
  memory?: TestMemory | undefined;
  /** Sets the phone and the messenger up before the app starts. */
  prepare?: (phone: ReturnType<typeof createTestPhone>, zalo: ReturnType<typeof createTestMessenger>) => void;
}

/** The whole app but for its screens, on a played phone, in fake time, without a network. It ends with the test. */
export function startTestApp(options: TestAppOptions = {}) {
  const {filters = [], watched = ['1234'], delayMs = 0, saved, memory, prepare} = options;
  if (!vi.isFakeTimers()) {
    vi.useFakeTimers({now: new Date(2026, 2, 2, 8, 0)});
    onTestFinished(() => void vi.useRealTimers());
    vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Network request failed')));
    onTestFinished(() => void vi.unstubAllGlobals());
  }

  const ownMemory = memory ?? createTestMemory();
  if (!memory) {
    const state = readAppState({filters, selectedZaloGroupIds: watched, driverProfile: {onboardingCompleted: true}});
    const uiSettings = {...state.uiSettings, autoAcceptDelayMs: delayMs};
    ownMemory.storage.set(storageKeys.appState, JSON.stringify({...state, uiSettings, ...saved}));
  }

  const zalo = createTestMessenger();
  const phone = createTestPhone(ownMemory, zalo.connect);
  prepare?.(phone, zalo);
  const app = createApp(phone.outside);
  let end: (() => void) | undefined = startApp(app);
  const stop = () => {
    end?.();
    end = undefined;
  };
  onTestFinished(stop);
  return {app, phone, zalo, memory: ownMemory, stop};
}

export const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
