import { Raycaster, Vector2, Vector3, type Camera, type InstancedMesh } from 'three'
import type { Hall } from './hall.ts'

const FINGERTIP = 22 // px beside a seat that still mean it

interface Picture {
  clientWidth: number
  clientHeight: number
}

/** The chair under a finger, by its place in the list; between chairs, the nearest one. `x` and `y` in px. */
export function seatAt(
  { x, y }: { x: number; y: number },
  { clientWidth: width, clientHeight: height }: Picture,
  camera: Camera,
  { chairs, hall }: { chairs: InstancedMesh; hall: Hall },
): number | undefined {
  const ray = new Raycaster()
  ray.setFromCamera(new Vector2((x / width) * 2 - 1, 1 - (y / height) * 2), camera)
  const hit = ray.intersectObject(chairs)[0]?.instanceId
  if (hit !== undefined) return hit

  let nearest: number | undefined
  let least = FINGERTIP
  hall.seats.forEach(({ posX, posY, posZ, slotType }, index) => {
    const onScreen = new Vector3(posX, posY + 0.6, posZ).project(camera)
    const away = Math.hypot(((onScreen.x + 1) / 2) * width - x, ((1 - onScreen.y) / 2) * height - y)
    if (slotType !== 'DISABLED' && onScreen.z < 1 && away < least) [nearest, least] = [index, away]
  })
  return nearest
}
