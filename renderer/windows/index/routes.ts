import {
  ACTUATOR,
  APPLICATION,
  APPLICATIONMARKET,
  ARRANGE,
  COMPONENTCREATED,
  COMPONENTMANAGEMENT,
  DESIGNER,
  EDITORPAGE,
  EXCUTELIST,
  PROJECTCREATED,
  PROJECTMANAGEMENT,
  PROJECTMARKET,
  ROBOTLIST,
  SMARTCOMPONENT,
  TASKLIST,
  TEAMMARKETMANAGE,
  TEAMMARKETS,
} from '@/app/route-names'
// These Vue components belong to the first screen, so import them statically. If they were loaded on demand
// like the others, loading would only start after the permissions were checked.
import HomeShell from '@/screens/home/HomeShell.vue'
import DesignRobotList from '@/screens/robots/lists/DesignRobotList.vue'
import ProjectManagement from '@/screens/robots/lists/ProjectManagement.vue'
import type { RouteRecordRaw } from 'vue-router'

const SmartComponent = () => import('@/screens/smart/SmartComponent.vue')
const EditorPage = () => import('@/screens/editor/EditorPage.vue')

// The order of these routes matters. The title bar displays their tabs in this order, and after the start,
// the client opens the first route that the user may use.
export const routes: RouteRecordRaw[] = [
  { path: '/', redirect: '/designer' },
  {
    path: '/arrange',
    name: ARRANGE,
    component: () => import('@/screens/editor/Arrange.vue'),
    redirect: '/arrange/editorPage',
    meta: { show: false, closeConfirm: false },
    children: [
      { path: 'editorPage', name: EDITORPAGE, component: EditorPage, meta: { group: ARRANGE } },
      { path: 'smartComponent', name: SMARTCOMPONENT, component: SmartComponent, meta: { group: ARRANGE } },
    ],
  },
  {
    path: '/designer',
    name: DESIGNER,
    component: HomeShell,
    redirect: '/designer/projectManagement',
    meta: { show: true, illustration: 'robot1', permission: true, resource: DESIGNER },
    children: [
      {
        path: 'projectManagement',
        name: PROJECTMANAGEMENT,
        component: ProjectManagement,
        redirect: '/designer/projectManagement/projectCreated',
        meta: { group: DESIGNER },
        children: [
          {
            path: 'projectCreated',
            name: PROJECTCREATED,
            component: DesignRobotList,
            props: { dataSource: 'create' },
            meta: { iconPark: 'user' },
          },
          {
            path: 'projectMarket',
            name: PROJECTMARKET,
            component: DesignRobotList,
            props: { dataSource: 'market' },
            meta: { iconPark: 'user-list' },
          },
        ],
      },
      {
        path: 'componentManagement',
        name: COMPONENTMANAGEMENT,
        component: () => import('@/screens/components/ComponentManagement.vue'),
        redirect: '/designer/componentManagement/componentCreated',
        meta: { group: DESIGNER },
        children: [
          {
            path: 'componentCreated',
            name: COMPONENTCREATED,
            component: () => import('@/screens/components/MyCreatedComponent.vue'),
            meta: { iconPark: 'application' },
          },
        ],
      },
    ],
  },
  {
    path: '/actuator',
    name: ACTUATOR,
    component: HomeShell,
    redirect: '/actuator/robots',
    meta: { show: true, permission: true, resource: ACTUATOR },
    children: [
      {
        path: 'robots',
        name: ROBOTLIST,
        component: () => import('@/screens/robots/lists/RobotManagement.vue'),
        meta: { group: ACTUATOR, iconPark: 'bars-outlined', illustration: 'robot2' },
      },
      {
        path: 'scheduleTasks',
        name: TASKLIST,
        component: () => import('@/screens/tasks/TaskListManagement.vue'),
        meta: { group: ACTUATOR, iconPark: 'check-square-outlined' },
      },
      {
        path: 'executionRecords',
        name: EXCUTELIST,
        component: () => import('@/screens/records/RecordManagement.vue'),
        meta: { group: ACTUATOR, iconPark: 'file-text-outlined' },
      },
    ],
  },
  {
    path: '/applicationMarket',
    name: APPLICATIONMARKET,
    component: HomeShell,
    redirect: '/applicationMarket/teamMarkets',
    meta: { show: true, permission: true, resource: APPLICATIONMARKET },
    children: [
      {
        path: 'teamMarkets',
        name: TEAMMARKETS,
        component: () => import('@/screens/market/apps/TeamMarketApp.vue'),
        meta: { group: APPLICATIONMARKET },
      },
      {
        path: 'teamMarketManage',
        name: TEAMMARKETMANAGE,
        component: () => import('@/screens/market/team/TeamMarketManage.vue'),
        meta: { group: APPLICATIONMARKET },
      },
      {
        path: 'application',
        name: APPLICATION,
        component: () => import('@/screens/market/Application.vue'),
        meta: { group: APPLICATIONMARKET },
      },
    ],
  },
  { path: '/:pathMatch(.*)*', name: 'notFoundFallback', redirect: '/' },
]
