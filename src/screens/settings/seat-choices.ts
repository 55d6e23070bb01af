import type {DriverProfile} from '../../store/driver-settings';

export const CAR_SIZES = [
  {key: 4, label: '4 chỗ'},
  {key: 7, label: '7 chỗ'},
  {key: 9, label: '9 chỗ'},
  {key: 16, label: '16 chỗ'},
] as const;
export const ANY_SIZE = {key: 0, label: 'Tất cả'} as const;

/** A car for five is chosen with those for four: the same rides suit both. */
export const chosenSize = (vehicleSeats: DriverProfile['vehicleSeats']) => (vehicleSeats === 5 ? 4 : vehicleSeats);
