export type ExcludedVehicle = '7seat' | 'vf5' | 'vfe34' | 'i10';
export type FuelType = 'gas' | 'ev';

/** The car sizes that an offer accepts, in seats, ascending. */
export function extractAcceptedVehicleSeatCounts(text: string): number[] {
  throw new Error(`Not written yet: ${text}`);
}

/** The smallest car that an offer accepts. */
export function extractVehicleSeatCount(text: string): number | null {
  return extractAcceptedVehicleSeatCounts(text)[0] ?? null;
}

/** The car models that an offer refuses. */
export function extractExcludedVehicles(text: string): ExcludedVehicle[] {
  throw new Error(`Not written yet: ${text}`);
}

export function extractFuelTypePreferences(text: string): {
  requiredFuelType: FuelType | null;
  excludedFuelType: FuelType | null;
} {
  throw new Error(`Not written yet: ${text}`);
}

export function detectTruckOrPickup(text: string): boolean {
  throw new Error(`Not written yet: ${text}`);
}
