import { readMobile } from '@/services/format/mobile.ts'
import { toNumberOr } from '@/services/format/number.ts'
import { textOf, textsOf, type Row } from '@/services/format/record.ts'
import { firstProblem } from '@/services/format/words.ts'

/** A vehicle of the fleet as it is typed and sent. */
export type VehicleForm = ReturnType<typeof toVehicleForm>

export const toVehicleForm = (row: Row = {}) => ({
  ...textsOf(row, 'plateNumber', 'driverName', 'driverMobile', 'vehicleModel', 'fleetName', 'remarks'),
  vehicleType: toNumberOr(row.vehicleType, 1),
  seats: textOf(row.seatsCapacity) || '6',
  status: toNumberOr(row.status, 0),
})

export const plateOf = ({ plateNumber }: Pick<VehicleForm, 'plateNumber'>) => plateNumber.trim().toUpperCase()
export const seatsOf = ({ seats }: VehicleForm) => parseInt(seats, 10)

export function vehicleFault(form: VehicleForm): string {
  const seats = seatsOf(form)
  const problems: [unknown, string][] = [
    [!plateOf(form), '请填写车牌号'],
    [!form.driverName.trim(), '请填写司机姓名'],
    [!form.driverMobile.trim(), '请填写司机手机号'],
    [!(seats >= 1 && seats <= 100), '请填写有效的载客座位数（1~100）'],
  ]
  return firstProblem(problems)
}

/** `loaded`: the vehicle as it is in the fleet now. What was emptied there goes out as "": left out, it might stay. */
export function vehicleBody(form: VehicleForm, activityId: string, loaded?: Row) {
  const { vehicleType, status } = form
  const more = Object.entries(textsOf(form, 'vehicleModel', 'fleetName', 'remarks'))
  return {
    ...loaded,
    activityId,
    plateNumber: plateOf(form),
    driverName: form.driverName.trim(),
    driverMobile: readMobile(form.driverMobile),
    vehicleType,
    seatsCapacity: seatsOf(form),
    status,
    ...Object.fromEntries(more.filter(([name, text]) => text || textOf(loaded?.[name]))),
  }
}
