import {useWindowDimensions} from 'react-native';

/** A phone that lies in the car's holder: what the driver works with stands beside the list, not over it. */
export function useIsLandscapeWide(): boolean {
  const {width, height} = useWindowDimensions();
  return width >= 720 && width > height;
}
