import type {CorridorTools} from './corridor-tools';

/** On the driver's road the phone must know where the car is. */
export function createGps({outside: {toast}, saved, nav, traffic}: CorridorTools) {
  let isAsking = false;

  return {
    /** Asks first for what the phone needs to follow the car. */
    async openSheetOnceLocated() {
      if (isAsking) return;
      isAsking = true;
      const isReady = await traffic.ensureSmartCorridorGps().finally(() => {
        isAsking = false;
      });
      // The driver may have gone on to another tab meanwhile.
      if (isReady && nav.state.getState().activeTab === 'routes') nav.openCorridorSheet();
    },

    stopGps() {
      traffic.handleStopTrafficGps();
      // Nobody knows then which customers lie ahead.
      if (saved.getState().liveCorridor) toast(ROAD_IS_BLIND, 'warning');
    },
  };
}

const ROAD_IS_BLIND = 'Đã dừng định vị — tuyến đang chạy không còn tự lọc và nhận cuốc.';
